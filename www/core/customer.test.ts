import { expect, test } from 'vitest'
import { customerNames } from './customer'

test('names come with their accents and without markup', () => {
  expect(customerNames({ firstname: 'Zo&eacute;', lastname: 'O&#39;Neil <img src=x>' }).name).toBe("Zoé O'Neil ")
  expect(customerNames({}).name).toBe(' ')
})
