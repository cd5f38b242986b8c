import { $ } from '../../core/dom'
import { isOn } from '../../core/rules/flags'
import { addTemplates, render, template } from '../../core/templates'
import { vimo } from '../../core/vimo'
import { keepSearch } from '../home/keepSearch'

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
  interface HomeTemplates {
    branchSelection: BranchSelectionTemplates
  }
  interface BranchSelectionTemplates {
    offlineBranchModal: typeof offlineBranchModal
  }
}

/** Asks whether the customer wants to see the menu all the same. */
export function showOffline(id: string, zoneid?: string | null): void {
  $('#branchOfflineWarningModal').remove()
  const html = render('branchOfflineModal', () => template.home.branchSelection.offlineBranchModal(), { id, zoneid })
  const dialog = $(html)
    .appendTo('body')
    .attr({ 'data-id': id, 'data-zone-id': zoneid ?? '' })
  vimo.functions.language.parseLocales(dialog)
  dialog.find('.branchSelect').on('click', () => {
    const duetime = $('[name="search.duetime"]').val()
    keepSearch()
    if (duetime !== undefined) vimo.datas.cart.duetime = String(duetime)
    if (isOn(vimo.datas.options.menu?.guestCheckout?.enabled)) vimo.modules.signin.guestClicked()
    vimo.modules.branchs.branchSelect(id, zoneid)
    dialog.modal('hide')
  })
  dialog.modal('show')
}
