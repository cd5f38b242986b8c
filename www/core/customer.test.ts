import { expect, test } from 'vitest'
import { customerNames } from './customer'

test('names come as they were typed', () => {
  expect(customerNames({ firstname: 'Zo&eacute;', lastname: 'O&#39;Neil <img src=x>' }).name).toBe(
    "Zoé O'Neil <img src=x>",
  )
  expect(customerNames({}).name).toBe(' ')
})
