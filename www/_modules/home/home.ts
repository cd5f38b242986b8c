import { onCustomerLeaves } from '../../core/customer'
import { storeKey } from '../../core/state'
import { render, template } from '../../core/templates'
import { homeRoute } from '../../core/ui/nav'
import { vimo } from '../../core/vimo'
import './template'

function redirect(returnURI: true): string | false
function redirect(returnURI?: false): boolean
function redirect(returnURI = false): string | boolean {
  const route = homeRoute() ?? false
  if (returnURI || !route) return route
  if (location.hash !== `#!/${route}`) {
    vimo.log(`home.redirect(); goto #!/${route}`)
    location.hash = `#!/${route}`
  }
  return true
}

export interface HomeModule {
  /** Receives the customer: who the merchant is and how to reach him. */
  show(parts?: string[]): void
  /** Goes to the merchant's own start page; true when there is one. With the flag it only names the page. */
  redirect: typeof redirect
  /** There is no way back from the start page. */
  _back(): boolean
  slider?: { init(): void }
}

vimo.modules.home = {
  show() {
    const { system } = vimo.modules
    const { phone } = vimo.datas.siteInfos ?? {}
    system.title.set('<span vimo-lang="system.nav.home"></span>')
    system.hideAllPages()
    vimo.scrollTo('#toTopOfTheWorld', 500)
    system.outContent(render('home_welcome', () => template.home.welcome(), { phone }))
    vimo.layout.setLogo('.welcomePage')
  },

  redirect,
  _back: () => false,
}

// The address that he has looked for.
onCustomerLeaves(() => vimo.storage.removeItem(storeKey('branchSearchData')))

declare module '../../core/vimo' {
  interface Modules {
    home: HomeModule
  }
}
