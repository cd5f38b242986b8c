import { addTemplates } from '../../core/templates'

/** The start page: the merchant, and how to reach him. */
const welcome = (): string => /* html */ `
<section class="welcomePage">
  <div class="logo" data-force-main="true"></div>
  <h1 vimo-lang="home.welcome.title"></h1>
  <p vimo-lang="home.welcome.text"></p>
  {{#phone}}
  <a class="btn btn-primary btn-lg" href="tel:{{phone}}">
    <i class="fa fa-phone" aria-hidden="true"></i> <span vimo-lang="home.welcome.call"></span> <span vimo-lang-phone="{{phone}}"></span>
  </a>
  {{/phone}}
</section>`

addTemplates('home', { welcome })

declare module '../../core/templates' {
  interface TemplateTree {
    home: HomeTemplates
  }
  /** Each screen adds its own group. */
  interface HomeTemplates {
    welcome: typeof welcome
  }
}
