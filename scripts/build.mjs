// npm run build: the deployable folder dist/, and beside it what an ordering server shares with the client.
import { resolve } from 'node:path'
import { packages } from './setup.mjs'

packages()
const { build, resolveConfig } = await import('vite')
const configFile = new URL('../vite.config.ts', import.meta.url).pathname
await build({ configFile, logLevel: 'warn' })
const { root, build: made } = await resolveConfig({ configFile }, 'build')
const { buildShared } = await import('./shared.mjs')
await buildShared(resolve(root, made.outDir, '../shared.mjs'))
