import { addTemplates } from '../../core/templates'
import { vimo } from '../../core/vimo'

/** The dialog that lets a customer see the menu of a branch that can't be reached. */
const offlineBranchModal = (): string =>
  vimo.layout.modal({
    id: 'branchOfflineWarningModal',
    title:
      '<i class="fa fa-warning" aria-hidden="true"></i> <span vimo-lang="home.searchRes.modals.branchOffline.title"></span>',
    body: '<div class="alert alert-danger" vimo-lang="home.searchRes.modals.branchOffline.body"></div>',
    closeBtn: { label: '<span vimo-lang="home.searchRes.modals.branchOffline.buttons.cancel"></span>' },
    btns: /* html */ `
<button type="button" class="btn btn-primary branchSelect submitBtn" data-branchid="{{id}}" data-zoneid="{{zoneid}}">
  <span vimo-lang="home.searchRes.modals.branchOffline.buttons.submit"></span>
</button>`,
  })

/** The start page: the merchant, and how to reach him. */
const welcome = (): string => /* html */ `
<section class="welcomePage">
  <div class="logo" data-force-main="true"></div>
  <h1>{{name}}</h1>
  <p vimo-lang="home.welcome.text"></p>
  {{#phone}}
  <a class="btn btn-primary btn-lg" href="tel:{{phone}}">
    <i class="fa fa-phone" aria-hidden="true"></i> <span vimo-lang="home.welcome.call"></span> <span vimo-lang-phone="{{phone}}"></span>
  </a>
  {{/phone}}
</section>`

addTemplates('home', { welcome, branchSelection: { offlineBranchModal } })

declare module '../../core/templates' {
  interface TemplateTree {
    home: HomeTemplates
  }
  /** Each screen adds its own group. */
  interface HomeTemplates {
    welcome: typeof welcome
    branchSelection: BranchSelectionTemplates
  }
  interface BranchSelectionTemplates {
    offlineBranchModal: typeof offlineBranchModal
  }
}
