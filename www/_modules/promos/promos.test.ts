import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openSite } from '../../core/fixture'
import type { Cart, CartItem } from '../../core/records'
import { emptyCart } from '../../core/state'
import { vimo } from '../../core/vimo'
import { promoOf } from './fixture'
import './promos'
import './engine'
import './selectModal'
import type { PromoRecord, PromoRules } from './protocol'

const { promos } = vimo.modules
const load = vi.fn()
const get = vi.fn()
const reprice = vi.fn()

const promo = (id: string, data: Partial<PromoRules> = {}): PromoRecord =>
  promoOf(id, {
    type: 'discount',
    modes: { Delivery: { enabled: '1' } },
    categories: { drinks: { enabled: '1' } },
    options: { type: 'amnt', value: 1 },
    ...data,
  })
const push = (...records: PromoRecord[]): void =>
  promos.routeEvent({
    module: 'promos',
    action: 'getPromos',
    datas: Object.fromEntries(records.map((record) => [record.id, record])),
  })

beforeEach(() => {
  vi.useFakeTimers()
  const items: CartItem[] = [{ id: 'cola', qty: 2, total: '4.00' }]
  const cart: Cart = {
    ...emptyCart(),
    mode: 'Delivery',
    branch: 'b',
    subtotal: 4,
    customers: [{ crow: 0, subtotal: '4.00', items }],
  }
  openSite({
    modules: { cart: { reprice }, categories: { _branch: () => 'menu', get }, products: { single: { load } } },
    datas: {
      cart,
      user: null,
      products: { cola: { id: 'cola', divisionid: 'drinks' } },
      categories: { menu: { drinks: { id: 'drinks' } } },
    },
  })
  push(promo('one'))
})
afterEach(() => vi.useRealTimers())

const settle = (milliseconds = 0): Promise<unknown> => vi.advanceTimersByTimeAsync(milliseconds)

test('a pass waits for the menu and the products; others wait for it', async () => {
  const answers: string[] = []
  const { cart, products } = vimo.datas
  cart.promos = { old: {} }
  vimo.datas.categories = { menu: 'loading' }
  delete products.cola
  const ask = (name: string): void =>
    promos.isPromo.init(null, (order) => answers.push(`${name} ${Object.keys(order.promos ?? {})}`))
  ask('first')
  ask('second')
  await settle(5000)
  expect(answers).toEqual([])
  expect(cart.promos).toEqual({ old: {} })
  expect(load).toHaveBeenCalledWith(['cola'])

  vimo.datas.categories = { menu: { drinks: { id: 'drinks' } } }
  products.cola = { id: 'cola', divisionid: 'drinks' }
  await settle(100)
  expect(answers).toEqual(['first one', 'second one'])
})

test('a pass asks for the menu that another branch has swept away, and takes an empty one as the answer', async () => {
  vimo.datas.categories = { menu: {} }
  get.mockImplementation((menu: string) => {
    vimo.datas.categories[menu] = 'loading'
  })
  const done = vi.fn()
  for (const ids of [['drinks'], []]) {
    promos.isPromo.init(null, done)
    await settle(1000)
    expect(done).not.toHaveBeenCalled()
    vimo.datas.categories = { menu: Object.fromEntries(ids.map((id) => [id, { id }])) }
    await settle(100)
    expect(Object.keys(vimo.datas.cart.promos!)).toEqual(ids.length ? ['one'] : [])
    expect(done).toHaveBeenCalledOnce()
    expect(get).toHaveBeenCalledExactlyOnceWith('menu')
    vimo.datas.categories = { menu: {} }
    vi.clearAllMocks()
  }
})

test('without a menu the cart is answered for in the end', async () => {
  vimo.datas.categories = {}
  const done = vi.fn()
  promos.isPromo.init(null, done)
  promos.codePromo.check(vimo.datas.cart, done)
  await settle(40_000)
  expect(done).toHaveBeenCalledTimes(2)
})

test('a merchant without promotions, whose server never speaks of any, has nobody wait for them', async () => {
  promos._datas.promos = {}
  const done = vi.fn()
  promos.codePromo.check(vimo.datas.cart, done)
  await settle(1500)
  expect(done).toHaveBeenCalledOnce()
})

test('a push replaces all promotions, and the next pass clears what they gave', async () => {
  const done = vi.fn()
  promos.isPromo.init(null, done)
  await settle()
  expect(vimo.datas.cart.customers[0]!.items[0]!.promo).toMatchObject({ id: 'one', discount: 1 })
  promos.routeEvent({ module: 'promos', action: 'getPromos', datas: undefined })
  promos.isPromo.init(null, done)
  await settle()
  expect(vimo.datas.cart).toMatchObject({ promos: {}, customers: [{ promos: {}, items: [{ promo: {} }] }] })
  expect(done).toHaveBeenCalledTimes(2)
})

test('what is ordered is worked out anew for other promotions and another customer, not for the same ones', async () => {
  promos.isPromo.init(null, () => {})
  await settle()
  reprice.mockClear()
  push(promo('one'))
  await settle()
  expect(reprice).not.toHaveBeenCalled()
  dispatchEvent(new Event('hashchange'))
  expect(reprice).not.toHaveBeenCalled()
  // A list without keys is meant all the same.
  promos.routeEvent({ module: 'promos', action: 'getPromos', datas: [promo('one')] as never })
  expect(reprice).not.toHaveBeenCalled()
  push(promo('one', { enabled: 'false' }))
  await settle()
  expect(reprice).toHaveBeenCalledOnce()
  vimo.datas.user = { id: 'u' }
  dispatchEvent(new Event('hashchange'))
  expect(reprice).toHaveBeenCalledTimes(2)
})

test('a guest who has said who he is goes on with the amounts of a guest', async () => {
  promos.isPromo.init(null, () => {})
  await settle()
  reprice.mockClear()
  vimo.datas.cart.guestInfos = { signup: { firstname: 'Zoé' } }
  dispatchEvent(new Event('hashchange'))
  expect(reprice).toHaveBeenCalledOnce()
  promos.isPromo.init(null, () => {})
  await settle()
  dispatchEvent(new Event('hashchange'))
  expect(reprice).toHaveBeenCalledOnce()
})

test('members that a merchant has replaced take part, and one that fails costs its own promotion', async () => {
  push(promo('one'), promo('two', { type: 'xaty' }), promo('three', { type: 'freeDeliv' }))
  const { available } = promos.isPromo.verify
  const give = vi.spyOn(promos.discount, 'promo').mockImplementation(() => {
    throw new Error('broken')
  })
  vi.spyOn(promos.isPromo.verify, 'available').mockImplementation((context, answer) => {
    if (context.promo.type === 'xaty') answer(false)
    available(context, answer)
  })
  const done = vi.fn()
  vimo.datas.cart.deliveryFees = 3
  promos.isPromo.init(null, done)
  await settle()
  expect(done).toHaveBeenCalledOnce()
  expect(give).toHaveBeenCalledOnce()
  expect(vimo.datas.cart.promos).toEqual({ three: expect.objectContaining({ discount: 3 }) })
  expect(vimo.log).toHaveBeenCalledWith('E', expect.anything())
  vi.restoreAllMocks()
})

test('whose free products are all gone is asked once there is one again', () => {
  const gift = promo('gift', { type: 'freeWith', options: { products: [{ productid: 'cola' }] } })
  const [item] = vimo.datas.cart.customers[0]!.items
  let isLeft = false
  vimo.modules.products._fcts = { isAvailable: () => isLeft } as never
  for (const selection of [undefined, 'cola']) {
    gift.freeWithNeedSelection = [item!]
    promos.freeWith.selectModal.queue({ promo: gift, item: item! })
    expect([item!.freeWithSelection, gift.freeWithNeedSelection]).toEqual([selection, []])
    isLeft = true
  }
})
