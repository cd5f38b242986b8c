// @vitest-environment node
import { expect, test } from 'vitest'
import { emailsPage } from './emails'
import { openMerchant } from './merchant'

test.each([
  ['en_CA', '41.98$', 'Credit card'],
  ['fr_CA', '41,98$', 'Carte de crédit'],
])('an e-mail in %s names its amounts and the payment as its reader does', (language, amount, medium) => {
  const letters = emailsPage(openMerchant(), language)
  expect(letters).toContain(amount)
  expect(letters).toContain(medium)
  expect(letters).not.toMatch(/creditcard|undefined/)
})
