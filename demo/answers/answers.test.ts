// @vitest-environment node
import { expect, test, vi } from 'vitest'
import type { BranchSearchResult } from '../../www/_modules/home/protocol'
import type { Cart } from '../../www/core/records'
import { priceOrder } from '../amounts'
import { branchId, openAllDay } from '../merchant/branches'
import { productId } from '../merchant/menu/card'
import type { BookedOrder } from '../merchant/orders'
import type { Demo } from '../server'
import { connect, start, type TestClient } from '../testClient'

const plateau = branchId('plateau')
/**
 * Waits for the addresses, which arrive once the sign-in has gone through; a request sent earlier
 * could still be treated as coming from a stranger.
 */
const signIn = async (client: TestClient): Promise<void> => {
  client.send('signin/signin', { email: 'camille@example.com', password: 'tisonnelle' })
  await client.payload('account/getAddresses')
}
/**
 * A pizza for pickup with the total that the server is expected to reach: 15.50 less ten per cent
 * is 13.95, and what is added on top brings it to 16.04. Tests that change the lines or the mode
 * must work out a new total.
 */
const order = (branch: string, select = 'cash', cvv = '') => ({
  siteID: 'demo',
  isGuest: false,
  form: { checkout: { cc: { select, existcc: { cvv } } } },
  cart: {
    branch,
    mode: 'Carryout',
    duetime: 'asap',
    subtotal: 15.5,
    total: 16.04,
    customers: [{ crow: 0, items: [{ id: productId('margherita-md'), qty: 1 }] }],
  },
})

// Runs one client through seven submissions in a row. The replies are told apart by their
// position, so a submission added in between shifts every later index.
test('an order goes through its steps to the end; a closed branch and a refused card stop it', async () => {
  const demo = await start()
  // The merchant's waits are multiples of pace, so 1 shrinks them to a few milliseconds and the
  // test doesn't run into the time limit of waitFor.
  demo.merchant.pace = 1
  // Without this the outcome would depend on the hour at which the test runs.
  openAllDay(demo.merchant.branches[plateau]!)
  const client = await connect(demo)
  const replies = (): unknown[] => client.got.flatMap(({ action, datas }) => (action === 'submitOrder' ? [datas] : []))
  // Gathers the statuses of all orders of this client in the order of their arrival, so the last
  // one belongs to the order that moved last.
  const steps = (): string[] =>
    client.got.flatMap(({ action, datas }) =>
      action === 'orderStatusUpdate' ? [(datas as { newStatus: string }).newStatus] : [],
    )

  client.send('checkout/submitOrder', order(plateau))
  await vi.waitFor(() => expect(replies()).toMatchObject([{ result: 'error', code: 'must_sign_in' }]))
  await signIn(client)
  const past = await client.payload('system/getLastOrderedProducts')
  expect(past).toMatchObject({ lastOrderedProducts: { 0: { isAvailable: true } } })
  // This branch hasn't been opened for the whole day as the other one has, and the order is
  // refused before any step is reported.
  client.send('checkout/submitOrder', order(branchId('inglewood')))
  await vi.waitFor(() => expect(replies()[1]).toMatchObject({ result: 'error', code: 'branch_disabled' }))

  client.send('checkout/submitOrder', order(plateau))
  await vi.waitFor(() => expect(steps().at(-1)).toBe('Completed'))
  // Ten per cent are off for who picks up.
  const amounts = { subTotal: 15.5, discounts: 1.55, total: 16.04 }
  expect(replies()[2]).toMatchObject({ result: 'success', order: { branchid: plateau, amounts, total: 16.04 } })
  expect(steps()).toEqual(['sendingOrder', 'xmlFileWritten', 'xmlFileProcessed', 'orderConfirmed', 'Completed'])

  // Nobody gets what he hasn't confirmed, nor what he no longer waits for.
  const { cart, ...rest } = order(plateau)
  // A clock read thirty seconds ago makes the submission look as if it had been under way that
  // long, which the server answers with too_late.
  const clock = { date: new Date(Date.now() - 30_000).toISOString(), diff: 0, tzOffset: 0 }
  // 17.82 is the total without the pickup discount: 17.82 to 15.50 is the same ratio as 16.04 to
  // 13.95. The second round keeps the right total, so only its clock can be the reason for the
  // refusal.
  for (const more of [{ total: 17.82 }, { clock }])
    client.send('checkout/submitOrder', { ...rest, cart: { ...cart, ...more } })
  const refusals = [{ code: 'amount_changed' }, { code: 'too_late' }]
  await vi.waitFor(() => expect(replies().slice(3)).toMatchObject(refusals))

  // The last step so far is Completed, so waiting for the failed payment can't be satisfied by an
  // earlier order.
  client.send('checkout/submitOrder', order(plateau, 'new', '000'))
  await vi.waitFor(() => expect(steps().at(-1)).toBe('paymentPreAuthFailed'))
  client.send('checkout/submitOrder', order(plateau, 'balance'))
  // Index 6, because the order with the refused card has had a reply of its own at index 5.
  await vi.waitFor(() => expect(replies()[6]).toMatchObject({ code: 'payment_mode_not_available' }))
})

/** Somebody comes to a merchant whose customers have their cards declined. */
async function comeWithBadCard(): Promise<{ client: TestClient; merchant: Demo['merchant'] }> {
  const demo = await start()
  const { merchant } = demo
  // satisfies lets the compiler check the names and values given here, which Object.assign alone
  // would accept unchecked.
  Object.assign(merchant, { pace: 1, way: 'have their card declined' } satisfies Partial<typeof merchant>)
  openAllDay(merchant.branches[plateau]!)
  return { client: await connect(demo), merchant }
}

// Asks for a quotation, waits for the merchant's offer, then tries to order it with altered terms,
// with a kitchen that fails, and finally as offered. The quotation must outlive every refusal and
// the failure, and be used up by the order that succeeds.
test('a catering is ordered once, as it was offered; nobody names a price himself', async () => {
  const demo = await start()
  const { merchant } = demo
  merchant.pace = 1
  openAllDay(merchant.branches[plateau]!)
  const client = await connect(demo)
  await signIn(client)
  const { cart, ...rest } = order(plateau)
  const line = { id: productId('margherita-md'), qty: 20 }
  // Four days ahead, written as the day and the time with a space between. It is computed from
  // today, so the date never falls into the past.
  const duedate = `${new Date(Date.now() + 4 * 86_400_000).toISOString().slice(0, 10)} 12:30`
  const catering = { duedate, billingAddress: 'takeout', deliveryAddress: 'takeout', remark: 'No nuts' }
  const asked = { ...cart, mode: 'Catering', userAddress: 'takeout', customers: [{ crow: 0, items: [line] }], catering }
  client.send('cart/catering.submit', { cart: asked, remark: 'No nuts', sent: 'now' }, 1)
  // Finds the one account that holds quotations. Until there is one it yields an empty object, so
  // the waiting below simply tries again.
  const quotes = (): object =>
    Object.values(merchant.accounts).find(({ quotes }) => Object.keys(quotes).length)?.quotes ?? {}
  // The quotation starts as pendingApproval and gets this status only when the merchant has
  // answered; before that it has no prices to order at.
  await vi.waitFor(() => expect(Object.values(quotes())).toMatchObject([{ status: 'pendingClientInput' }]))
  const [id = ''] = Object.keys(quotes())

  /** The code of a refusal, or the result, for an order with some lines. */
  const send = async (lines: object[], more: object): Promise<unknown> => {
    const sent = {
      ...asked,
      customers: [{ crow: 0, items: lines }],
      catering: { ...catering, id },
      ...more,
    } as unknown as Cart
    // Priced with the server's own function, so that the total agrees with the lines sent and a
    // refusal comes from the quotation, not from a sum that is off.
    const { total } = priceOrder(merchant, sent, Date.now())
    // Remembers how many messages there were, so that only a reply to this submission is looked at
    // and not one to an earlier try.
    const before = client.got.length
    client.send('checkout/submitOrder', { ...rest, cart: { ...sent, total } })
    return vi.waitFor(() => {
      // While the reply is missing, reading its datas throws, and waitFor takes that as a reason
      // to try again.
      const answer = client.got.slice(before).find(({ action }) => action === 'submitOrder')
      const { code, result } = answer!.datas as { code?: string; result: string }
      return code ?? result
    })
  }
  // The merchant quotes a tenth less than the menu: 15.50 × 0.9 = 13.95, written with two decimals
  // as the server stores it.
  const offered = { ...line, quotedprice: '13.95' }
  // Each entry departs from the offer in a single point: the price, the quantity, the address or
  // the time. The first two change the lines, the others the cart.
  const changed: [lines: object[], more?: object][] = [
    [[{ ...line, quotedprice: '0.01' }]],
    [[{ ...offered, qty: 2 }]],
    [[offered], { userAddress: 'elsewhere' }],
    [[offered], { catering: { ...catering, id, duedate: duedate.replace('12:30', '13:00') } }],
  ]
  for (const [lines, more = {}] of changed) expect(await send(lines, more)).toBe('quotation_changed')
  // Outside a catering the quoted price is dropped and the menu's counts. The total sent was
  // worked out from 0.01, so it no longer agrees.
  expect(await send([{ ...line, quotedprice: '0.01' }], { mode: 'Carryout' })).toBe('amount_changed')

  // An order that fails gives its quotation back.
  merchant.way = 'not reach the kitchen'
  // The submission is accepted at first and fails only later, on its way to the kitchen; hence
  // success here and the wait for the quotation afterwards.
  expect(await send([offered], {})).toBe('success')
  await vi.waitFor(() => expect(Object.keys(quotes())).toEqual([id]))
  merchant.way = 'go through'
  expect(await send([offered], {})).toBe('success')
  // The order before has used up the quotation, so the same offer can't be ordered a second time.
  expect(await send([offered], {})).toBe('quotation_closed')
  // 20 × 13.95 = 279, so the quoted price has reached the booked order.
  const told = { duedatetime: duedate, remark: 'No nuts', amounts: { subTotal: 279 } }
  // Exactly two bookings, the one that failed and the one that went through: a refused submission
  // leaves nothing in the book.
  expect(Object.values(merchant.book).map((booked) => booked.order)).toMatchObject([told, told])
})

test('an order that comes again is the same one; another try to pay sets it going once', async () => {
  const { client, merchant } = await comeWithBadCard()
  await signIn(client)
  const first = order(plateau, 'new', '123')
  // The tip is part of the total: 16.04 + 2 = 18.04. Both submissions below carry the same sent
  // time, which marks them as one.
  const submission = { ...first, cart: { ...first.cart, tip: 2, total: 18.04 }, sent: new Date().toISOString() }
  for (const _ of [1, 2]) client.send('checkout/submitOrder', submission)
  const booked = (): BookedOrder[] => Object.values(merchant.book)
  // Compares the whole list with a single status, so a second booking would fail the test as
  // surely as a wrong status.
  const status = (wanted: string): Promise<void> =>
    vi.waitFor(() => expect(booked().map(({ order: { orderstatus } }) => orderstatus)).toEqual([wanted]))
  await status('paymentPreAuthFailed')
  const { id, total } = booked()[0]!.order
  expect(total).toBe(18.04)
  // The card that is good is kept for the next order, once.
  const newcc = { ccnumber: '4242-4242-4242-4242', exp: { month: '01', year: '2099' }, save: '1', alias: 'Visa d’été' }
  const form = { checkout: { cc: { select: 'new', newcc }, amount: { tip: '3.00' } } }
  // Sent twice on purpose: the order may be charged only once, and the card may be kept only once.
  for (const _ of [1, 2]) client.send('checkout/retryPayment', { id, form })
  await status('Completed')
  // The new tip replaces the old one instead of adding to it: 16.04 + 3 = 19.04, not 21.04.
  expect(booked()[0]).toMatchObject({ charges: 1, order: { total: 19.04, amounts: { tip: 3 } } })
  const labels = (): string[] => {
    // The list of cards is sent again when it changes, so only the latest one tells what is kept
    // now.
    const kept = client.got.findLast(({ action }) => action === 'getCards')
    return Object.values(kept?.datas as Record<string, { label: string }>).map(({ label }) => label)
  }
  await vi.waitFor(() => expect(labels()).toEqual(['Visa perso', 'Ancienne', 'Visa d’été']))
  client.send('checkout/cancelOrder', { id })
  // Names the finished order by its id and carries no sent time. Neither this nor the cancellation
  // may move the order away from Completed.
  client.send('checkout/submitOrder', { ...submission, sent: '', id })
  // Meanwhile the order tells of its delivery.
  const refusal = expect.objectContaining({ datas: expect.objectContaining({ code: 'order_already_completed' }) })
  await vi.waitFor(() => expect(client.got).toContainEqual(refusal))
  expect(booked()[0]!.order.orderstatus).toBe('Completed')
})

test('an order that was sent by a guest can still be paid for once he has signed in', async () => {
  const { client, merchant } = await comeWithBadCard()
  // Makes the visitor a guest, since an order from somebody who is neither guest nor customer is
  // refused.
  client.send('signin/getGuestID', { branch: plateau })
  await client.payload('signin/getGuestID')
  const submission = order(plateau, 'new', '123')
  client.send('checkout/submitOrder', submission)
  const status = (wanted: string): Promise<void> =>
    vi.waitFor(() => expect(Object.values(merchant.book)[0]?.order.orderstatus).toBe(wanted))
  await status('paymentPreAuthFailed')
  await signIn(client)
  // The order was booked for the guest, while the request now comes from a signed-in customer; it
  // must still find the order by its id.
  client.send('checkout/retryPayment', { id: Object.keys(merchant.book)[0], form: submission.form })
  await status('Completed')
})

test('whoever types the address of another guest gets his own account, and nothing of that guest until the address is his', async () => {
  const demo = await start()
  const client = await connect(demo)
  const email = 'guest@example.com'
  const guest = Object.values(demo.merchant.accounts).find(({ record }) => record.email === email)!
  // Gives the other guest an order to be recognised by: it must stay out of the new account at
  // first and turn up there later.
  guest.orders = { old: { id: 'old' } as never }
  client.send('signin/getGuestID', { branch: plateau })
  const { id } = await client.payload<{ id: string }>('signin/getGuestID')
  client.send('signup/registerGuest', { email, password: 'tisonnelle' })
  const { user } = await client.payload<{ user: object }>('signup/registerGuest')
  // The visitor keeps the id of his own guest account and merely becomes a user; he isn't moved to
  // the account that already had this address.
  expect(user).toMatchObject({ id, email, type: 'user' })
  // A first name could only have come from the other guest, as the visitor never gave one.
  expect(user).not.toHaveProperty('firstname')
  expect(demo.merchant.accounts[id]!.orders).toEqual({})
  client.send('account/validateEmailAddress')
  // Confirming the address is what joins the other guest's orders to this account.
  await vi.waitFor(() => expect(demo.merchant.accounts[id]!.orders).toHaveProperty('old'))
})

test('what one customer orders is missing from the stock that all see', async () => {
  const demo = await start()
  openAllDay(demo.merchant.branches[plateau]!)
  // Both clients talk to the same server, and only the first one signs in and orders; the second
  // merely listens.
  const [one, other] = await Promise.all([connect(demo), connect(demo)])
  await signIn(one)
  const burrata = productId('burrata')
  const { cart, ...rest } = order(plateau)
  // Six portions use up the stock, which is why the other client is told of 0 units.
  const customers = [{ crow: 0, items: [{ id: burrata, qty: 6 }] }]
  const { total } = priceOrder(demo.merchant, { ...cart, customers } as unknown as Cart, Date.now())
  one.send('checkout/submitOrder', { ...rest, cart: { ...cart, customers, total } })
  expect(await other.payload('products/stockUpdate')).toEqual({ id: burrata, units: 0 })
})

test('a delivery is made by the branch that delivers there, which its customer may have chosen himself', async () => {
  const demo = await start()
  const { merchant } = demo
  // With every branch open, a refusal can only come from the address and not from opening hours.
  for (const branch of Object.values(merchant.branches)) openAllDay(branch)
  const client = await connect(demo)
  await signIn(client)
  const account = Object.values(merchant.accounts).find(({ record }) => record.email === 'camille@example.com')!
  const [[userAddress, home]] = Object.entries(account.addresses) as [[string, (typeof account.addresses)[string]]]
  // Puts the address under another branch directly in the account, so that the first order, sent
  // to the plateau branch, must be refused.
  home.branch = { uid: branchId('saint-roch'), zone: 'far' }
  const submit = (branch: string): void => {
    const { cart, ...rest } = order(branch)
    const customers = [{ crow: 0, items: [{ id: productId('margherita-md'), qty: 4 }] }]
    const delivery = { ...cart, mode: 'Delivery', userAddress, customers }
    const { total } = priceOrder(merchant, delivery as unknown as Cart, Date.now(), account)
    client.send('checkout/submitOrder', { ...rest, cart: { ...delivery, total } })
  }
  const replies = (): unknown[] => client.got.flatMap(({ action, datas }) => (action === 'submitOrder' ? [datas] : []))
  const choose = (branch: string): void =>
    client.send('account/saveBranchToAddress', { branch: branchId(branch), address: userAddress })
  submit(plateau)
  await vi.waitFor(() => expect(replies()[0]).toMatchObject({ code: 'invalid_address' }))
  choose('plateau')
  // One that doesn't reach him changes nothing.
  choose('queen-west')
  // Saving a branch gives no answer to wait for, so the test watches what the server has received
  // before it orders again.
  await vi.waitFor(() => expect(demo.received.at(-1)!.datas).toMatchObject({ branch: branchId('queen-west') }))
  submit(plateau)
  await vi.waitFor(() => expect(replies()[1]).toMatchObject({ result: 'success', order: { addressid: userAddress } }))
  // The merchant has given up the zone: nobody would pay for the way there.
  merchant.branches[plateau]!.configs!.zones = {}
  submit(plateau)
  await vi.waitFor(() => expect(replies()[2]).toMatchObject({ code: 'invalid_address' }))
})

test('an address finds the branches that deliver there, nearest first', async () => {
  const client = await connect(await start())
  const search = (zipcode: string): void =>
    client.send('branchs/searchByAddress', { search: { zipcode, city: '', mode: 'Delivery' } })
  const results = (): BranchSearchResult[] =>
    client.got.flatMap(({ action, datas }) => (action === 'branchSearchResult' ? [datas as BranchSearchResult] : []))
  search('H2J 3V2')
  // The second postal code can't be located. It still gets a result, with an empty list and a
  // failed geocoding, rather than silence.
  search('J0T 2C0')
  await vi.waitFor(() => expect(results()).toHaveLength(2))
  // The array must match in length too, so this also says that no other branch is listed for the
  // address.
  expect(results()[0]!.items).toMatchObject([{ id: plateau, status: 'in_zone', fees: '2.99' }])
  expect(results()[1]).toEqual({ items: [], geocoding: 'FAILED' })
})
