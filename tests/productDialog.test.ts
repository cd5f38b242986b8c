import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import { branchId, openAllDay } from '../demo/merchant/branches'
import { categoryId, productId } from '../demo/merchant/menu/card'
import type { ExtrasGroup } from '../www/_modules/products/protocol'
import type { Root } from '../www/core/vimo'
import { openClient } from './harness'

declare const vimo: Root

const plateau = branchId('plateau')
const pizza = productId('margherita-md')

test('on a phone, price and add button stay under the thumb, and names are no markup', async () => {
  const { page, complaints } = await openClient({
    context: { viewport: { width: 390, height: 700 }, hasTouch: true },
    prepare({ merchant }) {
      openAllDay(merchant.branches[plateau]!)
      const { extras, infos } = merchant.products[pizza]!
      infos!.allergies = { peanutFree: '0', contains: { dairy: true, nuts: '0' as never } }
      merchant.products[productId('olives')]!.locales!.en_CA!.name = '<img src="x">Olives & <b>more</b>'
      // Toppings and dips share their limits.
      extras!.consolidatedGroups = { enabled: '1', groups: [{ label: {}, type: 'multiple', maxGroupQty: '2' }] }
      for (const group of extras!.groups.slice(1) as ExtrasGroup[]) group.consolidatedGroup = '1'
    },
  })
  await page.locator('#splashScreen').waitFor({ state: 'hidden' })
  await page.evaluate(
    ([branch, category]) => {
      Object.assign(vimo.datas.cart, { branch, mode: 'Carryout', duetime: 'asap' })
      location.hash = `#!/category/${category}`
      // The page of a product has the same tabs.
      document.body.insertAdjacentHTML('beforeend', '<div hidden id="customizeProductModal_tab_infos"></div>')
    },
    [plateau, categoryId('pizzas-medium')],
  )
  await page.locator(`#Product${pizza} .addFromList`).click()

  const dialog = page.locator('#customizeProductModal')
  const add = dialog.locator('.addFromModal')
  const isInView = (element: Locator): Promise<boolean> =>
    element.evaluate((one) => {
      const { top, bottom, left, width } = one.getBoundingClientRect()
      return top >= 0 && bottom <= innerHeight && one.contains(document.elementFromPoint(left + width / 2, top + 5))
    })
  const olives = dialog.locator(`tr[data-id="${productId('olives')}"]`)
  await olives.waitFor({ state: 'attached' })
  await dialog.locator('.triggerShowMore a').first().click()
  expect(await olives.locator('.itemName').innerText()).toBe('<img src="x">Olives & <b>more</b>')
  for (const place of ['.productPromoBanners', '.itemExtrasGroup:last-child'])
    for (const one of [add, dialog.locator('.priceAndButtons .total'), dialog.locator('.modal-header .close').last()]) {
      await dialog
        .locator(place)
        .last()
        .evaluate((element) => element.scrollIntoView())
      // The dialog may still be sliding in.
      await expect.poll(() => isInView(one)).toBe(true)
    }
  // The groups of toppings and of dips are there, and closed by what is chosen in both.
  for (const key of ['mozzarella', 'dip-garlic'])
    await dialog.locator(`tr[data-id="${productId(key)}"] .itemName`).click()
  expect(await olives.getAttribute('class')).toContain('text-muted')

  await dialog.locator('.nav-tabs .viewDetails a').click()
  expect(await dialog.locator('.productInfos').isVisible()).toBe(true)
  await dialog.locator('.nav-tabs .allergies a').click()
  expect((await dialog.locator('.allergens').innerText()).trim()).toBe('May contain dairy products')
  expect(await isInView(add)).toBe(true)
  // Whoever has looked at its pictures goes on where he was.
  await dialog.locator('.nav-tabs .gallery a').click()
  for (const leave of [() => page.keyboard.press('Escape'), () => page.goBack()]) {
    await dialog.locator('.gallery .ProductImageElement').first().click()
    await page.locator('.pswp').waitFor()
    await leave()
    await page.locator('.pswp').waitFor({ state: 'detached' })
    expect(await isInView(add)).toBe(true)
  }

  // Another one takes its place, and leaves the page as it was.
  await page.evaluate((id) => vimo.modules.products.customizeModal.mapProduct.show({ id }), productId('jardin-md'))
  await dialog.locator('.customizeItemTitle').getByText('Garden').waitFor()
  await page.waitForTimeout(500)
  await dialog.locator('.modal-header .close').last().click()
  await dialog.waitFor({ state: 'hidden' })
  await page.locator('.modal-backdrop').waitFor({ state: 'detached' })
  expect(await page.evaluate(() => getComputedStyle(document.body).overflow)).toBe('visible')
  // Whoever taps several times gets one dialog, and may close it while it still opens.
  await page.evaluate(async (id) => {
    for (const pause of [5, 60, 150]) {
      vimo.modules.products.customizeModal.mapProduct.show({ id })
      await new Promise((done) => setTimeout(done, pause))
    }
    document.querySelector<HTMLElement>('#customizeProductModal .modal-header [data-dismiss]')!.click()
  }, pizza)
  await dialog.waitFor({ state: 'detached' })
  await page.locator('.modal-backdrop').waitFor({ state: 'detached' })
  expect(await page.evaluate(() => getComputedStyle(document.body).overflow)).toBe('visible')
  // Who goes back sees the page before.
  await page.goBack()
  await dialog.waitFor({ state: 'hidden' })

  // The second tap of a hasty finger was meant for the list, not for what opens over it.
  await page.setViewportSize({ width: 390, height: 844 })
  await page.evaluate((category) => void (location.hash = `#!/category/${category}`), categoryId('drinks'))
  const drink = page.locator(`#Product${productId('sparkling-water')} .addFromList`)
  await drink.waitFor()
  await page.waitForTimeout(500)
  const { x, y } = (await drink.boundingBox())!
  // By the page's own clock: from outside, the second tap may come late.
  await page.evaluate(
    ([x, y]) => {
      const tap = (): void => (document.elementFromPoint(x, y) as HTMLElement).click()
      tap()
      setTimeout(tap, 250)
    },
    [x + 24, y + 24] as const,
  )
  const ordered = (): Promise<number> => page.evaluate(() => vimo.datas.cart.customers[0]!.items.length)
  await expect.poll(ordered).toBeGreaterThan(0)
  await page.waitForTimeout(500)
  expect(await ordered()).toBe(1)

  // The Back button of a phone's app closes the pictures with their dialog. The next way back leads to the page before.
  await page.evaluate((id) => {
    vimo.modules.cart.side.floating.close()
    vimo.modules.products.customizeModal.mapProduct.show({ id })
  }, pizza)
  await dialog.locator('.nav-tabs .gallery a').click()
  await dialog.locator('.gallery .ProductImageElement').first().click()
  await page.locator('.pswp--open').waitFor()
  await page.evaluate(() => document.dispatchEvent(new Event('backbutton')))
  await dialog.waitFor({ state: 'detached' })
  const drinks = page.url()
  await page.goBack()
  await expect.poll(() => page.url()).not.toBe(drinks)
  expect(complaints).toEqual([])
})
