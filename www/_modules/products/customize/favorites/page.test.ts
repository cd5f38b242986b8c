/*
 * Runs the page of favourites in a whole menu and checks what its add buttons do and when they are
 * disabled. openPage fills the shared vimo.datas with products and a user, loads the page and
 * waits for its buttons; the tests then change stock, mode, flags or choices and look again. What
 * follows asynchronously is awaited with comes, while plain expects demand that the page has
 * followed at once.
 */
import { expect, test, vi } from 'vitest'
import { $ } from '../../../../core/dom'
import { comes } from '../../../../core/fixture'
import type { ProductRecord } from '../../../../core/records'
import { vimo } from '../../../../core/vimo'

// Vitest lifts these mocks above the imports, so the modules loaded below get the empty start and
// a fetchFirstScreen that does nothing.
vi.mock('../../../../core/start', () => ({}))
vi.mock('../../../system/ahead', () => ({ fetchFirstScreen() {} }))
await import('../../../../core/main')
const { category, drinks, here, openMenu, product } = await import('../../fixture')
await import('./favorites')
const { followChoice } = await import('../../../system/screens')

/** Opens the page of somebody who has kept these products as they are, and gives its add buttons. */
async function openPage(records: ProductRecord[], choices = {}): Promise<JQuery> {
  // Replaces all products, and happens before the first await: a test that calls openPage without
  // awaiting it can add further products right after the call.
  vimo.datas.products = Object.fromEntries(records.map((record) => [record.id, record]))
  // The choices lie two levels deep, as readFavorite unpacks them. The server's texts may be plain
  // objects here, since only strings are parsed.
  const favoriteProducts = records.map(({ id }) => ({
    id: `my ${id}`,
    productid: id,
    active: 1,
    data: { data: { id, ...choices } },
  }))
  vimo.datas.user = { id: 'ana', type: 'user', favoriteProducts } as never
  location.hash = '#!/account/favoriteProducts'
  vimo.modules.products.favoriteProducts.load()
  const buttons = (): JQuery => $('.favoriteProducts .btn-success')
  await comes(() => expect(buttons().length).toBe(records.length))
  return buttons()
}

test('favourites of which nothing is left stay out of the cart', async () => {
  openMenu()
  // The row is also the stock: the first product has 0 units, the second 1, the third 2.
  const records = [0, 1, 2].map((units, row) => product(row, { stock: { units, action: 'notify' } }))
  const { items } = vimo.datas.cart.customers[0]!
  // The cart already holds the only unit of the second product, so its click must not add another
  // line. Only the third product is new in the end.
  items.push({ id: records[1]!.id, qty: 1 })
  const buttons = await openPage(records)
  buttons.trigger('click')
  await comes(() => expect(items.map(({ id }) => id)).toEqual(records.slice(1).map(({ id }) => id)))
  expect(buttons.first().hasClass('disabled')).toBe(true)
})

test('their page, and that of a product with steps, follow the mode that is chosen beside them', async () => {
  openMenu()
  const { system } = vimo.modules
  const showAgain = vi.spyOn(system, 'showAgain')
  const on = { enabled: '1', days: Array(7).fill('1') } as const
  // Switched on for Delivery, with no entry for another mode, so the button starts out disabled.
  const soup = product(1, { enabled: { ...on, Delivery: on } })
  const follow = async (page: string, open: () => void): Promise<void> => {
    // Stands in for showing the screen again: followChoice has to reach showAgain, or the page
    // keeps its old state and the wait after it fails.
    showAgain.mockImplementation(open)
    document.body.setAttribute('vimo-page', page)
    vimo.datas.cart.mode = 'Delivery'
    followChoice()
  }
  const button = await openPage([soup])
  expect(button.hasClass('disabled')).toBe(true)
  await follow('account', vimo.modules.products.favoriteProducts.load)
  await comes(() => expect($('.favoriteProducts .btn-success').hasClass('disabled')).toBe(false))

  // follow has left the mode at Delivery. The two prices of the salad then tell which mode its
  // page was drawn for: 10 for Carryout, 12 for Delivery.
  vimo.datas.cart.mode = 'Carryout'
  const steps = [{ label: {}, groups: [] }] as never
  const salad = product(2, { price: { Carryout: '10', Delivery: '12' }, builder: { enabled: '1', steps } })
  vimo.datas.products[salad.id] = salad
  location.hash = `#!/productBuilder/${salad.id}`
  const show = (): void => vimo.modules.productBuilder.base.show(salad.id)
  const price = (): string => $('.productBuilder .itemTotalPrice').first().text()
  show()
  await comes(() => expect(price()).toBe('$10.00'))
  await follow('productBuilder', show)
  await comes(() => expect(price()).toBe('$12.00'))
  const blocked = (): number => $('.productBuilder .addToCart.disabled').length
  vimo.datas.cart.mode = 'Carryout'
  show()
  // Makes sure that nothing is blocked yet, so that the disabled button below can only come from
  // the category.
  await comes(() => expect([price(), blocked()]).toEqual(['$10.00', 0]))
  // The cart would hold back what belongs to a category that isn't served now.
  const leftOut = { disabledByBranch: { [here]: { enabled: '1' } } }
  vimo.datas.categories[here] = { [drinks]: category(drinks, { options: { availability: leftOut } } as never) }
  show()
  await comes(() => expect(blocked()).toBeGreaterThan(0))
})

test('a favourite that is turned off, or sold out, while its customer looks at it can’t be ordered until it is back', async () => {
  openMenu()
  const soup = product(1, { stock: { units: 5, action: 'notify' } })
  await openPage([soup])
  const { single, stock } = vimo.modules.products
  const isOffered = (): boolean => !$('.favoriteProducts .btn-success').hasClass('disabled')
  // Off first, then on again, so the stock part below starts with a product that can be ordered.
  for (const enabled of ['0', '1'] as const) {
    const item = product(1, { stock: soup.stock, enabled: { ...soup.enabled, enabled } as never })
    vimo.datas.products[soup.id] = item
    single._parseReceived({ datas: { item } })
    // Not awaited: the page has to follow within the call that brings the news.
    expect(isOffered()).toBe(enabled === '1')
  }
  for (const units of [0, 3]) {
    stock.update({ datas: { id: soup.id, units } })
    expect(isOffered()).toBe(units > 0)
  }
  // The branch doesn't serve its category now.
  for (const enabled of ['1', '0'] as const) {
    // The flag switches the exclusion on, not the category, so "1" means that the soup can't be
    // ordered.
    const options = { availability: { disabledByBranch: { [here]: { enabled } } } }
    vimo.modules.categories._update({ clientid: here, id: soup.divisionid!, options } as never)
    await comes(() => expect(isOffered()).toBe(enabled === '0'))
  }
})

// The first case leaves a mandatory group empty, which lacksChoice finds. The second keeps product
// 3 in a group that offers only product 2, which strayChoices finds.
test.each([
  ['lacks its crust', 'mandatory', {}],
  ['has a topping that its pizza no longer offers', 'multiple', { _extras: [{ id: product(3).id, group: 0 }] }],
])('a favourite that %s opens its form', async (_, type, choices) => {
  openMenu()
  const pizza = product(1, { extras: { enabled: '1', groups: [{ type, items: [product(2).id] }] } as never })
  const ask = vi.spyOn(vimo.modules.products.favoriteProducts.customizeModal, 'single').mockReturnValue()
  const opened = openPage([pizza], choices)
  // Added while the page is still waiting, as openPage has already replaced the products by then.
  // The topping thus exists, but its pizza doesn't offer it.
  vimo.datas.products[product(3).id] = product(3)
  const button = await opened
  // The number in the field goes along to the form: 3 is expected as the last argument below.
  button.siblings('.stepper').find('input').val(3)
  button.trigger('click')
  expect(ask).toHaveBeenCalledWith(`my ${pizza.id}`, pizza.id, 3)
  expect(vimo.datas.cart.customers[0]!.items).toEqual([])
})
