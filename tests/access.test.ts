import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { expect, test } from 'vitest'
import { branchId, openAllDay } from '../demo/merchant/branches'
import type { Root } from '../www/core/vimo'
import { openClient, signIn } from './harness'

declare const vimo: Root

const plateau = branchId('plateau')
/** It runs in the page. */
const axe = readFileSync(createRequire(import.meta.url).resolve('axe-core/axe.min.js'), 'utf8')
interface Axe {
  run(options: {
    runOnly: string[]
    rules: Record<string, { enabled: boolean }>
  }): Promise<{ violations: { id: string; nodes: { target: string[] }[] }[] }>
}

test.each([
  ['a phone', { width: 390, height: 844 }],
  ['a desktop', { width: 1280, height: 900 }],
])('on %s every page of an order can be read and used without eyes and without a mouse', async (_device, viewport) => {
  const { page } = await openClient({
    prepare({ merchant }) {
      openAllDay(merchant.branches[plateau]!)
      merchant.pace = 30
    },
    context: { viewport, locale: 'en-CA', reducedMotion: 'reduce' },
    isSeen: true,
  })
  /** What stands in the way of somebody on the page that shows: rule and place. */
  const barriers = async (): Promise<string[]> => {
    if (!(await page.evaluate(() => 'axe' in globalThis))) await page.evaluate(axe)
    return page.evaluate(async () => {
      const { run } = (globalThis as unknown as { axe: Axe }).axe
      const { violations } = await run({
        runOnly: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa'],
        // Whoever hears the page goes from heading to heading: none may be a level too deep.
        rules: { 'heading-order': { enabled: true } },
      })
      return violations.flatMap(({ id, nodes }) => nodes.map(({ target }) => `${id}: ${target.join(' ')}`))
    })
  }
  await signIn(page)
  await page.evaluate((branch) => {
    Object.assign(vimo.datas.cart, { branch, mode: 'Carryout', duetime: 'asap' })
    location.hash = '#!/category/featured'
  }, plateau)
  await page.locator('[data-action="customize"]').first().click()
  await page.locator('#customizeProductModal.show [role="radiogroup"] [aria-checked="true"]').first().waitFor()
  expect(await barriers()).toEqual([])

  // The arrows choose among what excludes each other, as with any radio button.
  const crusts = page.getByRole('radiogroup', { name: 'Croûte' })
  await crusts.getByRole('radio', { checked: true }).focus()
  await page.keyboard.press('ArrowDown')
  expect(await crusts.getByRole('radio').nth(1).getAttribute('aria-checked')).toBe('true')
  await page.locator('#customizeProductModal .addFromModal:enabled').click()
  await page.waitForFunction(() => vimo.datas.cart.total)
  // Buttons that stand at each card, person and dish tell by what is around them which one they change.
  const card = page.getByRole('group', { name: 'Visa perso' })
  const person = page.getByRole('group', { name: 'Client #1' })
  const favorite = page.getByRole('rowheader', { name: 'Ma margherita' })
  for (const [hash, ready] of [
    ['#!/account', card.getByRole('button', { name: 'Supprimer' })],
    ['#!/account/favoriteProducts', favorite],
    ['#!/cart', person.getByRole('rowheader')],
    ['#!/checkout', page.locator('.payChoice').first()],
  ] as const) {
    await page.evaluate((path) => void (location.hash = path), hash)
    await ready.waitFor()
    expect(await barriers()).toEqual([])
  }

  // Whoever sends the order by keyboard goes on in the page that follows.
  await page.locator('.payChoice[value="cash"]').click()
  await page.locator('.checkoutPageSubmit:enabled').press('Enter')
  await page.locator('#timeline .orderCompleted:visible').waitFor()
  expect(await barriers()).toEqual([])
  expect(await page.evaluate(() => document.activeElement!.closest('main')?.localName)).toBe('main')
})
