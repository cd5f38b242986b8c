import { addTemplates, template } from '../../core/templates'
import './dishes'

/** Who the merchant is, and a taste of his menu. */
const welcome = (): string => /* html */ `
<header class="welcomePage">
  <div class="logo" data-force-main="true"></div>
  <h1 vimo-lang="home.welcome.title"></h1>
  ${template.home.dishes.list()}
</header>`

addTemplates('home', { welcome })

declare module '../../core/templates' {
  interface HomeTemplates {
    welcome: typeof welcome
  }
}
