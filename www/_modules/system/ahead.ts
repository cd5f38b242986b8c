import { host, startsWithMenu } from '../../core/ahead'
import { firstScreen } from '../../core/firstScreen'
import { fetchLate } from '../../core/late'
import { currentRoute } from '../../core/state'
import { vimo } from '../../core/vimo'
import { fetchTemplates } from './options'

/** Fetches what the first screen is made of while its records are still on their way. */
export function fetchFirstScreen(): void {
  fetchTemplates()
  const { account, cart, categories, checkout, products, signin } = vimo.modules
  const menu = [categories.load, products.load]
  const pages: Record<string, unknown[]> = {
    account: [account.load],
    cart: [cart.main, cart.selectAddress.list],
    categories: [categories.page],
    category: menu,
    checkout: [checkout._init],
    home: startsWithMenu(vimo.datas.cart) ? menu : [signin.load],
    product: [categories.load, products.productPage],
    signin: [signin.load],
    subcategory: menu,
  }
  const page = currentRoute().split('/')[0] || 'home'
  // The screen itself asks again for what can't be had now.
  const files = Object.hasOwn(pages, page) ? fetchLate(...pages[page]!) : Promise.resolve()
  files.catch(() => {}).then(showFonts)
  // Nor does anything begin without the server link.
  void Promise.allSettled([files, import('../../core/socket/client')]).then(() => clearTimeout(host.startLimit))
}

/**
 * The page can be read without them, and some buttons are nothing but an icon. A typeface that comes once the customer reads
 * waits for the next page: it would move what he is about to tap on.
 */
async function showFonts(): Promise<void> {
  void document.fonts?.load('900 1em FontAwesome', '+')
  let isRead = false
  void firstScreen.then(() => {
    isRead = true
  })
  await document.fonts?.load('1em Figtree').catch(() => {})
  // Texts whose font is still on its way take the browser longer to lay out: it looks for two fonts for each.
  const show = (): void => document.documentElement.classList.add('withFonts')
  if (isRead) addEventListener('hashchange', show, { once: true })
  else show()
}
