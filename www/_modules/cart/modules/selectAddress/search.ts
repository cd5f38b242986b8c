import { join } from '../../../../core/late'
import { icon, textOf } from '../../../../core/markup'
import { dialog } from '../../../../core/page/dialog'
import type { EventMessage } from '../../../../core/protocol'
import { render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import { branchList } from '../../../home/branchList'
import type { SearchAnswer } from '../../../home/protocol'
import { cart } from '../../cart'
import './template'

/** Milliseconds after which a search without an answer is given up. */
const patience = 15_000

/** The address whose branch is searched. */
let wanted = ''

const search = dialog({
  markup: (_address: string) =>
    render('selectBranchSearchModal', () => template.cart.selectAddress.selectBranchSearchModal()),
  bind(element, address) {
    wanted = address
    const datas = { search: { id: address, mode: 'Delivery' } }
    vimo._emit({ module: 'branchs', action: 'searchByAddress', refModule: 'cart', datas } as EventMessage)
    const timer = setTimeout(
      () => element.find('.fa-spin').length && say('cart.selectAddress.searchMatches.noAnswer'),
      patience,
    )
    element.on('click', '.branchSelect', ({ currentTarget: { dataset } }) => {
      element.modal('hide')
      void cart.selectAddress.take({ branch: dataset.branchid!, zone: dataset.zoneid, address })
    })
    return () => {
      clearTimeout(timer)
      wanted = ''
    }
  },
})

/** Looks for the branches that deliver to an address of the customer. The order goes there once he has chosen one. */
export const searchFor = (address: string): void => search(address)

const body = '#selectBranchSearchModal .modal-body'
const say = (...texts: string[]): void =>
  vimo.layout.outContent(
    body,
    `<div class="alert alert-danger" role="alert">${icon('warning')} ${texts.map((text) => textOf(text)).join('. ')}</div>`,
  )

/** Shows the branches that the server has found; a shop's only one is taken at once. */
function selectBranchResult({ datas }: { datas: SearchAnswer }): void {
  const address = wanted
  // Whoever has closed the dialog meanwhile wants none.
  if (!address) return
  const items = datas.items ?? []
  const rows = branchList.rowsOf(datas).map((row) => ({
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

join(cart.selectAddress, { selectBranchResult })

declare module '../../../../core/vimo' {
  interface SelectAddress {
    selectBranchResult: typeof selectBranchResult
  }
}
