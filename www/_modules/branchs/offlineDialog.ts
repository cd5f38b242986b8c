/*
 * Warns that a branch can't be reached and, if the customer still wants its menu, selects that
 * branch. The template is registered on loading; `showOffline` renders it with the id and zone it
 * is called with, and `bind` gets the same two values for the click. The click stores the search
 * and the due time before it hands over to `branchSelect`, and closes the dialog last.
 */
import { $ } from '../../core/dom'
import { dialog } from '../../core/page/dialog'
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
export const showOffline = dialog({
  markup: (id: string, zoneid?: string | null) =>
    render('branchOfflineModal', () => template.home.branchSelection.offlineBranchModal(), { id, zoneid }),
  bind(element, id, zoneid) {
    element.attr({ 'data-id': id, 'data-zone-id': zoneid ?? '' }).on('click', '.branchSelect', () => {
      // The value is undefined when the page has no such field, and the cart then keeps its due
      // time. Storing it here matters for a guest without an id: `pick` sends him to fetch one
      // before it reads the field itself.
      const duetime = $('[name="search.duetime"]').val()
      keepSearch()
      if (duetime !== undefined) vimo.datas.cart.duetime = String(duetime)
      if (isOn(vimo.datas.options.menu?.guestCheckout?.enabled)) vimo.modules.signin.guestClicked()
      vimo.modules.branchs.branchSelect(id, zoneid)
      element.modal('hide')
    })
  },
})
