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

addTemplates('home', { branchSelection: { offlineBranchModal } })

declare module '../../core/templates' {
  interface TemplateTree {
    home: HomeTemplates
  }
  /** Each screen adds its own group. */
  interface HomeTemplates {
    branchSelection: BranchSelectionTemplates
  }
  interface BranchSelectionTemplates {
    offlineBranchModal: typeof offlineBranchModal
  }
}
