// @vitest-environment node
import { expect, test } from 'vitest'
import type { OrderRecord } from '../www/_modules/checkout/protocol'
import { emailsPage } from './emails'
import { openMerchant } from './merchant'

test.each([
  ['en_CA', '41.98$', 'Credit card', 'Canada Post Regular Parcel™'],
  ['fr_CA', '41,98$', 'Carte de crédit', 'Poste Canada Colis standardMC'],
])('an e-mail in %s names amounts, payment and carrier as its reader does', (language, amount, medium, carrier) => {
  const merchant = openMerchant()
  const selection = { carrier: 'canadapost', service: 'RegularParcel', delay: '6', price: 12, time: '0' }
  // Orders in all accounts get the selection, because the page shows only the latest one and the
  // test needn't know which that is.
  for (const { orders } of Object.values(merchant.accounts))
    for (const order of Object.values(orders)) order.shipping = { selection } as OrderRecord['shipping']
  const letters = emailsPage(merchant, language)
  expect(letters).toContain(amount)
  expect(letters).toContain(medium)
  expect(letters).toContain(carrier)
  // A medium without a translation would appear as its raw key, and a text missing from a template
  // string as undefined.
  expect(letters).not.toMatch(/creditcard|undefined/)
})
