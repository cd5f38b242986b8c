import { render, template } from '../../core/templates'
import { homeRoute } from '../../core/ui/chrome'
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

const home = {
  /** Receives the customer: who the merchant is and how to reach him. */
  show(_parts: string[] = []): void {
    const { system } = vimo.modules
    const { phone } = vimo.datas.siteInfos ?? {}
    system.title.set('<span vimo-lang="home.title"></span>')
    system.hideAllPages()
    system.outContent(render('home_welcome', () => template.home.welcome(), { phone }))
    vimo.layout.setLogo('.welcomePage')
  },

  /** Goes to the merchant's own start page; true when there is one. With the flag it only names the page. */
  redirect,

  /** There is no way back from the start page. */
  _back: (): boolean => false,
}

vimo.modules.home = home
declare module '../../core/vimo' {
  interface Modules {
    home: typeof home
  }
}
