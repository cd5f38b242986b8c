/*
 * Shows the customer's addresses as a page and joins it, together with the functions from
 * removal.ts, to account.addresses. Records become rows with derived fields, are put in order and
 * go to the list template. Clicks come back with the id from the row's data attributes and are
 * passed on to account.addresses or to the cart. The removal functions also reach each other and
 * the list through account.addresses, so they depend on the join at the end.
 */
import { abroad } from '../../../../core/abroad'
import { $ } from '../../../../core/dom'
import { join } from '../../../../core/late'
import { textOf } from '../../../../core/markup'
import { screen } from '../../../../core/page/screen'
import { isOn } from '../../../../core/rules/flags'
import { isFilled } from '../../../../core/state'
import { render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import { account } from '../../account'
import type { AddressRecord } from '../../protocol'
import { inOrder, isLocated } from './fcts'
import './listTemplate'
import { permanentRemove, removal, remove, removeAction, succRemove, undoRemove } from './removal'

/** An address as its row shows it. The record stays as it is. */
function rowOf({ branch, ...address }: AddressRecord): AddressRecord & Record<string, unknown> {
  const { _fcts } = vimo.modules.branchs
  const uid = branch?.uid
  // A branch that the customer can't view counts as none here: the row loses data-branch and
  // branchName, and with them the entry that selects it.
  const served = uid && _fcts.userCanView(uid) ? branch : undefined
  // The spread comes first so that the derived booleans replace raw values such as isDefault.
  // isLocated gets the record's own branch, not the served one, so a hidden branch doesn't make
  // the address look unlocated.
  return {
    ...address,
    branch: served,
    branchName: served && (vimo.datas.branchs[uid!]?.name ?? served.name),
    geocodingStatus: isLocated({ ...address, branch }),
    abroad: abroad(address),
    isBusiness: address.addresstype === 'commercial',
    isResidential: address.addresstype !== 'commercial',
    isDefault: isOn(address.isDefault),
    isRemoved: isOn(address.deleted),
  }
}

/**
 * Only decides whether a located address without a branch is called too far.
 */
const delivers = (): boolean =>
  vimo.cfg.site.mode !== 'retail' && vimo.modules.system.getAvailableModes().some(({ mode }) => mode === 'Delivery')

const list = screen({
  title: () => textOf('account.addresses.list.title'),
  // A guest has one address, which stands in his order.
  elsewhere: () => vimo.datas.user?.type === 'guest' && '#!/cart/selectAddress/force',
  // Only the branches tell which of them can be chosen.
  isReady: () => vimo.datas.user?.addresses && isFilled(vimo.datas.branchs),
  markup() {
    // While there is no user the list is empty instead of failing.
    const addresses = inOrder(Object.values(vimo.datas.user?.addresses ?? {}).map(rowOf))
    return render('account_addresses', () => template.account.addresses.list(), { addresses, delivers: delivers() })
  },
  bind(page) {
    const { cart } = vimo.modules
    // Works only for buttons inside a row, since it reads the data of the closest one. The button
    // that adds an address stands outside and is bound separately.
    const on = (button: string, act: (row: DOMStringMap) => void): void => {
      page.on('click', button, ({ currentTarget }) =>
        act($(currentTarget).closest<HTMLElement>('.addressItemRow')[0]!.dataset),
      )
    }
    page.on('click', '.addAddress', () => account.addresses.add.init())
    on('.undoDeleteAddress, .undoRemoveAddress', ({ id }) => account.addresses.undoRemove(id!))
    // With an id the dialog edits that address; the call without one above begins a new one.
    on('.editUserAddress', ({ id }) => account.addresses.add.init(id))
    on('.selectUserAddress', ({ id, branch, zone }) => cart.selectAddress.select(id!, branch, zone))
    on('.deleteUserAddress', ({ id }) => account.addresses.remove(id!))
  },
})

/** Shows an address among those that count. */
function activate(_id: string): void {
  // Draws the whole list again, whichever address is meant.
  account.addresses.list.redraw()
}

const page = { list, activate, remove, removal, removeAction, undoRemove, succRemove, permanentRemove }
type Page = typeof page
join(account.addresses, page)

declare module '../../../../core/vimo' {
  /** The page of the addresses, and what removes them. */
  interface AddressPage extends Page {}
}
