import { forVisitor } from '../../../../core/customer'
import { icon, textOf } from '../../../../core/markup'
import { dialog } from '../../../../core/page/dialog'
import { render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import { branchList } from '../../../home/branchList'
import type { SearchAnswer } from '../../../home/protocol'
import { cart } from '../../cart'
import { searchServers, serverAmong } from './servers'
import './template'

const search = dialog({
  markup: (_address: string, _answer?: SearchAnswer) =>
    render('selectBranchSearchModal', () => template.cart.selectAddress.selectBranchSearchModal()),
  bind(element, address, answer) {
    if (answer) show(address, answer)
    else
      void searchServers(address).then((found) => {
        // Whoever has closed the dialog meanwhile wants none.
        if (!element[0]!.isConnected) return
        if (found) show(address, found)
        else say('cart.selectAddress.searchMatches.noAnswer')
      })
    element.on('click', '.branchSelect', ({ currentTarget: { dataset } }) => {
      element.modal('hide')
      void cart.selectAddress.take({ branch: dataset.branchid!, zone: dataset.zoneid, address })
    })
  },
})

/** Looks for the branches that deliver to an address of the customer. The order goes there once he has chosen one. */
export const searchFor = (address: string): void => search(address)

/**
 * The branch that is known for an address isn't that of the order, or can't make it now. Another one that delivers there may: the
 * customer is asked where there are several.
 */
export function searchAnother(address: string, known: { branch: string; zone?: string | null }): void {
  const { take } = cart.selectAddress
  const goOn = forVisitor((answer?: SearchAnswer) => {
    // Without an answer, it is all that is known.
    if (!answer) return void take({ ...known, address })
    const rows = branchList.rowsOf(answer)
    const server = serverAmong(rows, [vimo.datas.cart.branch, known.branch])
    // A single one says by itself when it can.
    const chosen = server ?? (rows.length === 1 ? rows[0] : undefined)
    if (chosen) void take({ branch: chosen.id, zone: chosen.zoneid, address })
    else search(address, answer)
  })
  vimo.blockUI()
  void searchServers(address).then((answer) => {
    vimo.unblockUI()
    goOn(answer)
  })
}

const body = '#selectBranchSearchModal .modal-body'
const say = (...texts: string[]): void =>
  vimo.layout.outContent(
    body,
    `<div class="alert alert-danger" role="alert">${icon('warning')} ${texts.map((text) => textOf(text)).join('. ')}</div>`,
  )

/** Shows the branches that the server has found; a shop's only one is taken at once. */
function show(address: string, answer: SearchAnswer): void {
  const items = answer.items ?? []
  const rows = branchList.rowsOf(answer).map((row) => ({
    ...row,
    cls: row.health === 'FAIL' ? 'alert alert-danger' : 'well',
    distance: items.find(({ id }) => id === row.id)?.branch?.distance,
  }))
  const [only] = rows
  if (!only) return say('cart.selectAddress.searchMatches.nomatch', 'account.addresses.edit.result.tryAnother')
  if (rows.length === 1 && vimo.cfg.site.mode === 'retail') {
    search.close()
    return void cart.selectAddress.take({ branch: only.id, address })
  }
  for (const [marker, row] of rows.entries()) row.marker = marker
  const list = render('branchSelectionList', () => template.home.branchSelection.list(), { branchs: rows })
  vimo.layout.outContent(body, list)
}
