/*
 * Checks how cards are added and named: that the dialog waits for the lists it needs, that an
 * answer without a waiting question still brings its card into the wallet, and that names are
 * shown as people typed them. The modules are loaded once for the whole run, so each test begins
 * with `openSite` to set the data that it works on.
 */
import { expect, test, vi } from 'vitest'
import { $ } from '../../../../core/dom'
import { comes, openSite } from '../../../../core/fixture'
import { atHand } from '../../../../core/late'
import type { BranchRecord } from '../../../../core/records'
import { template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import type { LoyaltyCard } from '../../protocol'

// An empty module takes the place of `start`, so importing `main` below runs nothing of it.
vi.mock('../../../../core/start', () => ({}))
vi.mock('../../../system/ahead', () => ({ fetchFirstScreen() {} }))
await import('../../../../core/main')
await import('../../wallet')
await import('./add')

test('a card can be added as soon as it is known where cards are taken and where people live', async () => {
  const taking = { enabled: '1', configs: { pos: { invoice: { options: { creditcards: { enable: 'true' } } } } } }
  // He has moved, and his former address can still be brought back.
  const addresses = { former: { city: 'Laval', deleted: '1' }, home: { city: 'Lévis' } }
  // `states` has no `CA` yet, which keeps `isReady` of the dialog from holding; `modal` is called
  // first on purpose and the lists are set after it.
  openSite({ cfg: { user: {} }, datas: { states: {}, user: { id: 'u', cellulaire: '5145550142', addresses } } })
  vimo.modules.account.cards.add.modal('creditcard')
  vimo.datas.branchs = { b: taking as unknown as BranchRecord }
  vimo.datas.countries = { CA: { iso: 'CA', nom: 'Canada' } } as never
  vimo.datas.states = { CA: { QC: { iso: 'QC', state: 'Quebec' } } }
  // Nobody clicks here: the preset opens the credit card form, and `ownerOf` passes over the
  // deleted address in Laval.
  await comes(() => expect($('[name="addCard.state"] option[value="QC"]')).toHaveLength(1))
  expect($('[name="addCard.phone"]').val()).toContain('555')
  expect($('[name="addCard.city"]').val()).toBe('Lévis')
})

test('a card that has just been added has its name as it was typed', () => {
  openSite({ datas: { user: { id: 'u', loyaltyCards: {} } } })
  const card = {
    id: 'new',
    type: 'giftcard',
    provider: 'pos',
    account: '77',
    label: 'L&eacute;a',
    balance: 25,
  } as LoyaltyCard
  const { cards } = vimo.modules.account
  // No dialog was opened in this test, so the card has to reach the list through
  // `settleGatewayCard` alone.
  cards.add.result({ module: 'account', action: 'giftCard.add', datas: { result: 'success', card } })
  expect(atHand(cards).getCardsList()).toMatchObject([{ id: 'new', label: 'Léa', number: '000077' }])
})

test('a card is called by who runs it, or by what it is where the merchant has given no name', () => {
  const cards = { a: { provider: 'pos', type: 'giftcard' }, b: { provider: 'plumwick', type: 'loyalty' } }
  const gateways = { pos: { enabled: '1' }, plumwick: { enabled: '1', name: { fr_CA: 'Club Tison' } } }
  openSite({ datas: { options: { loyalty: { gateways } }, user: { id: 'u', loyaltyCards: cards } } } as never)
  const names = atHand(vimo.modules.loyalty.userCards)().map(({ name }) => name)
  // These are keys of texts, not the texts: `pos` has no `name` here and falls back on the word
  // for its type.
  expect(names).toEqual([
    'account.cards.add.modal.home.types.gift',
    'vimo.datas.options.loyalty.gateways.plumwick.name',
  ])
})

test('groups of branches and devices that pay have their names as they were typed', async () => {
  const devices = [{ id: 'd', type: 'accessCard', name: 'Caf&eacute; &lt;3' }]
  openSite({
    _emit: ({ datas }: { datas: { cback(answer: object): void } }) => datas.cback({ devices }),
    datas: { options: { headOffice: { dataSync: { groups: [{ id: 'g', name: 'Montr&eacute;al' }] } } } },
  })
  const { groups } = vimo.datas.options.headOffice!.dataSync!
  document.body.innerHTML = `<div class="userPrePaidDevices"><p class="panel-body"></p></div>
    <form>${template.account.cards.form.fields('giftcard', 'pos', groups)}</form>`
  // Escaping the name without decoding it first would show `Montr&eacute;al` here.
  expect($('option[value="g"]').text()).toBe('Montréal')
  await vimo.modules.account.prepaid.devices.list.init()
  expect($('.myDevicesList').text().trim()).toBe('Café <3')
})
