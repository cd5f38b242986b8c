import { expect, test } from 'vitest'
import { branchId } from '../demo/merchant/branches'
import { productId } from '../demo/merchant/menu/card'
import type { Root } from '../www/core/vimo'
import { openClient } from './harness'

declare const vimo: Root

test("the merchant's templates and colours are there before the first screen", async () => {
  const { page, complaints } = await openClient()
  await page.locator('#customHeader .tagline :text("Wood-fired")').waitFor()
  const own = await page.evaluate(() => ({
    accent: getComputedStyle(document.documentElement).getPropertyValue('--accent'),
    spinner: document.querySelector('.defaultSpinArea')?.innerHTML,
  }))
  expect(own.accent).toBe('#b3341f')
  expect(own.spinner).toContain('flame')
  expect(complaints).toEqual([])
})

test('a merchant can wrap templates and members of files that load later', async () => {
  const { page, demo, complaints } = await openClient()
  await page.route('**/template-custom.min.js', (route) =>
    route.fulfill({
      contentType: 'text/javascript',
      body: `(() => {
        template._customLoaded = true
        locales.cart.title.en_CA = locales.cart.title.en_CA.replace('My order', 'Your basket')
        template.cart.main.showResume = () => '{{#showResume}}<p class="ownTotal">{{total}}</p>{{/showResume}}'
        const notice = template.system.downtime.modal
        template.system.downtime.modal = () =>
          '<div class="ownFrame">' + notice().replace('<table', '<p class="own">Call us.</p><table') + '</div>'
        const { refundPolicy } = vimo.modules.system
        vimo.modules.system.refundPolicy = async function () {
          await refundPolicy.apply(this, arguments)
          document.querySelector('.colwrapper').append('Keep your receipt.')
        }
      })()`,
    }),
  )
  await page.reload()
  await page.locator('#splashScreen').waitFor({ state: 'hidden' })
  await page.evaluate(() => {
    location.hash = '#!/legal/refund-returns-and-delivery'
  })
  await page.getByText('Keep your receipt.').waitFor()
  expect(await page.locator('.colwrapper .panel').count()).toBe(2)
  const at = (hours: number): string => new Date(Date.now() + hours * 3_600_000).toISOString()
  demo.push('downtime/getDowntimes', [{ date_start: at(-1), date_end: at(1), type: 'holiday' }])
  await page.locator('#downtimeModal .own').waitFor()
  expect(await page.locator('#downtimeModal table').count()).toBe(1)
  demo.push('downtime/getDowntimes', [])
  await page.locator('.ownFrame').waitFor({ state: 'detached' })

  await page.evaluate(
    ([branch, id]) => {
      const customers = [{ crow: 0, items: [{ id, qty: 1 }] }]
      Object.assign(vimo.datas.cart, { branch, mode: 'Carryout', duetime: 'asap', customers })
      location.hash = '#!/cart'
    },
    [branchId('plateau'), productId('margherita-md')] as const,
  )
  await page.getByRole('heading', { name: 'Your basket' }).waitFor()
  const total = (): Promise<number> => page.locator('#fullCart .ownTotal').innerText().then(Number)
  await expect.poll(total).toBeGreaterThan(0)
  const before = await total()
  await page.locator('#fullCart [data-step="1"]').click()
  await expect.poll(total).toBeGreaterThan(before)
  expect(complaints).toEqual([])
})

test('a form that a merchant has put above his menu shows no sooner than its styles are there', async () => {
  const query = `?branch=${branchId('plateau')}&mode=Carryout&duetime=asap`
  const { page, demo, complaints } = await openClient({ path: query })
  await page.locator('.ItemContainer').first().waitFor()
  await page.evaluate(() => vimo.modules.cart.saveNow())
  const styles = await page.locator('#restOfStyles').getAttribute('href')
  await page.route('**/template-custom.min.js', (route) =>
    route.fulfill({
      contentType: 'text/javascript',
      body: `template.system.base.customHeader.base = () => '<input id="own" class="form-control">'`,
    }),
  )
  await page.route(`**/${styles!.slice(2)}`, (route) => setTimeout(() => route.continue(), 1000))
  await page.goto('about:blank')
  await page.goto(`${demo.url}/#!/category/featured`)
  await page.locator('#splashScreen.leaving').waitFor({ state: 'attached' })
  expect(await page.locator('#own').evaluate((field) => getComputedStyle(field).borderRadius)).not.toBe('0px')
  expect(complaints).toEqual([])
})

test.each(['default-default', 'default-horizontalMenu', 'default-horizontalMenu-alt', 'default-retail'])(
  '%s fits a phone and can be read',
  async (theme) => {
    const { page, complaints } = await openClient({
      prepare: ({ merchant }) => Object.assign(merchant.options.design!, { theme }),
      context: { viewport: { width: 390, height: 844 } },
      isSeen: true,
    })
    await page.locator(`body.theme_${theme} .colwrapper h1`).waitFor()
    await page.locator('#splashScreen').waitFor({ state: 'hidden' })
    await page.locator('#InformationsMenuDropdown > a').click()
    await page.locator('.dropdown-menu.show').waitFor()
    expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBe(390)
    expect(await page.evaluate(faintTexts)).toEqual([])
    expect(complaints).toEqual([])
  },
)

/** The visible texts whose contrast with the colour behind them is below 4.5 to 1. */
function faintTexts(): string[] {
  const canvas = document.createElement('canvas').getContext('2d', { willReadFrequently: true })!
  const read = (colour: string): number[] => {
    canvas.clearRect(0, 0, 1, 1)
    canvas.fillStyle = colour
    canvas.fillRect(0, 0, 1, 1)
    return [...canvas.getImageData(0, 0, 1, 1).data]
  }
  const luminance = (colour: number[]): number =>
    [0.2126, 0.7152, 0.0722].reduce((sum, share, index) => {
      const part = colour[index]! / 255
      return sum + share * (part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4)
    }, 0)
  const behind = (element: Element | null): number[] => {
    for (let at = element; at; at = at.parentElement) {
      const colour = read(getComputedStyle(at).backgroundColor)
      if (colour[3] === 255) return colour
    }
    return [255, 255, 255, 255]
  }
  return [...document.querySelectorAll<HTMLElement>('body *')]
    .filter(
      (element) =>
        [...element.childNodes].some(({ nodeType, nodeValue }) => nodeType === 3 && nodeValue?.trim()) &&
        element.checkVisibility({ opacityProperty: true, visibilityProperty: true }) &&
        !element.closest('.disabled, .sr-only'),
    )
    .filter((element) => {
      const [text, ground] = [read(getComputedStyle(element).color), behind(element)].map(luminance) as [number, number]
      return (Math.max(text, ground) + 0.05) / (Math.min(text, ground) + 0.05) < 4.5
    })
    .map(({ textContent }) => textContent ?? '')
}
