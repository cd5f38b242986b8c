import { afterEach } from 'vitest'
import { closeClients } from './harness'

afterEach(closeClients)
