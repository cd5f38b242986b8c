import { host } from '../../core/ahead'
import { firstContent } from '../../core/firstScreen'
import { fetchLate } from '../../core/late'
import { currentRoute } from '../../core/state'
import { vimo } from '../../core/vimo'
import { fetchTemplates } from './options'

/** Fetches what the first screen is made of while its records are still on their way. */
export function fetchFirstScreen(): void {
  fetchTemplates()
  const { account, cart, categories, checkout, home, products, signin } = vimo.modules
  const menu = [categories.load, products.load]
  const pages: Record<string, unknown[]> = {
    account: [account.load],
    cart: [cart.main, cart.selectAddress.list],
    categories: [categories.page],
    category: menu,
    checkout: [checkout._init],
    // Whoever has chosen a branch and a mode before goes on to the menu.
    home: vimo.datas.cart?.branch && vimo.datas.cart.mode ? menu : [home._start, signin.load],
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

/** The page can be read without them. Some buttons are nothing but an icon: these come while the first screen is built. */
async function showFonts(): Promise<void> {
  void document.fonts?.load('900 1em FontAwesome', '+')
  await firstContent
  // Texts whose font is still on its way take the browser longer to lay out: it looks for two fonts for each.
  await document.fonts?.load('1em Figtree').catch(() => {})
  document.documentElement.classList.add('withFonts')
}
