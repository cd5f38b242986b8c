import { setContext } from '../../../../core/context'
import { $ } from '../../../../core/dom'
import { join } from '../../../../core/late'
import { textOf } from '../../../../core/markup'
import { screen } from '../../../../core/page/screen'
import { isChosen } from '../../../../core/rules/chosen'
import { currentRoute, isFilled, isGuestHere, isKiosk } from '../../../../core/state'
import { render, template } from '../../../../core/templates'
import type { Mode } from '../../../../core/vimo'
import { vimo } from '../../../../core/vimo'
import { numberBehind, outcomeOf } from '../../../account/modules/addresses/fcts'
import { setField } from '../../../account/modules/addresses/fields'
import { hasZones } from '../../../branchs/zones'
import { branchList } from '../../../home/branchList'
import '../../../home/branchMap'
import { takeBackAddress } from './choice'
import { exitOf } from './fcts'
import { bindGuest, gate, setGuestInfos } from './guest'
import './paging'
import { scanTable } from './table'
import './template'
import { branchRows, type PageView, pageView } from './view'

const isForced = (): boolean => currentRoute().startsWith('cart/selectAddress/force')

/** Where a customer goes on for whom everything is chosen. The start screen would send him back without a due time. */
function elsewhere(vars?: { force?: unknown }): string | undefined {
  const { branchs, cart, user } = vimo.datas
  settleGuest()
  const isBranchKnown = Object.hasOwn(branchs, cart.branch ?? '')
  const exit = exitOf({ isForced: isForced() || !!vars?.force, cart, user, isBranchKnown, isKiosk: isKiosk() })
  if (!exit) return undefined
  if (cart.branch || cart.guestAddress?.branch?.uid) {
    if (!isChosen(cart.duetime)) vimo.modules.cart.duetime.set('asap')
    if (!isChosen(cart.mode) && cart.guestAddress) vimo.modules.cart.mode.set('Delivery')
  }
  if (cart.guestAddress?.id) cart.userAddress ??= cart.guestAddress.id
  vimo.modules.cart.save()
  vimo.log(`selectAddress.list, goto ${exit}`)
  return exit
}

/** A choice between account and guest that was still open is made by now. */
function settleGuest(): void {
  const { cart, user } = vimo.datas
  if (cart.guest || user?.isNew) return
  if (cart.asGuest && cart.guest_clicked) cart.guest = true
  delete cart.asGuest
  vimo.modules.signin.checkGuestRequirements()
}

/** The addresses come after the customer; a newcomer gets his id a moment after he has signed up. */
function isReady(): boolean {
  const { branchs, cart, countries, states, user } = vimo.datas
  // Each address shows the branch that delivers there.
  if (!countries || !states?.CA || !isFilled(branchs)) return false
  if (user?.isNew && cart.searchOptions && !user.id) return false
  return isGuestHere() || !user?.id || !!user.addresses
}

/** A site of a single branch leaves no choice of it. */
function takeOnlyBranch(): void {
  const { cfg, datas } = vimo
  const { branchs, cart } = datas
  const known = Object.values(branchs).filter((branch) => branch?.id && !branch.stealth)
  const isShop = cfg.site.mode === 'retail' && cart.mode === 'Carryout' && known.length === 1
  const only = cfg.site.type === 'standalone' ? branchs[cfg.site.id] : isShop ? known[0] : undefined
  if (!only || cart.branch === only.id) return
  setContext({ branch: only.id })
}

const list = screen({
  title: () => textOf('cart.selectAddress.pagetitle'),
  elsewhere,
  isReady,
  markup() {
    takeOnlyBranch()
    vimo.datas.cart.category = 'cart/selectAddress'
    view = pageView()
    return render('selectAddressLayout', () => template.cart.selectAddress.layout(), view)
  },
  bind(page) {
    const { cart } = vimo.datas
    const modes = page.find<HTMLSelectElement>('[name="selectAddressBranch.mode"]')
    if (view.modes.some(({ mode }) => mode === cart.mode)) modes.val(cart.mode!)
    modes.on('change', () => showMode(page, String(modes.val() ?? '') as Mode))
    bindChoices(page)
    const undo = isGuestHere() ? bindGuest(page) : undefined
    showMode(page, String(modes.val() ?? '') as Mode)
    return () => {
      undo?.()
      takeBackAddress()
    }
  },
})

let view: PageView

/** Shows what there is to choose in a mode. */
function showMode(page: JQuery, mode: Mode): void {
  const { cart } = vimo.modules
  if (!mode) return
  $('#selectAddressPage').attr('data-mode', mode)
  $('body').attr('data-categories-toggle', 'hidden')
  if (mode !== vimo.datas.cart.mode) {
    cart.mode.set(mode)
    // Prices and fees go by the mode.
    cart.update()
  }
  fillDueTimes(page, mode)
  page.find('.selectAddressAdd').toggleClass('hidden', mode !== 'Delivery' || isGuestHere() || !view.count)
  page.find('.currentSelectedBranch').toggleClass('hidden', mode === 'Delivery')
  const hasBranchs = mode === 'Carryout' || mode === 'Catering'
  if (hasBranchs) view.branchs = branchRows(mode, view.origin)
  const pane = page.find(`.selectAddressModes > .mode_${mode}`)
  const name = mode.toLowerCase() as 'delivery'
  const text = (): string => template.cart.selectAddress.modes[name]?.() ?? ''
  const hasForm = mode === 'Delivery' && !view.count
  // Whoever has looked at another way to order goes on with the address that he had begun.
  if (!hasForm || !pane.find('form').length) {
    vimo.layout.outContent(pane, render(`selectAddressLayout_${mode}`, text, { ...view, mode }))
    cart.selectAddress._addr(pane, view)
    if (hasForm) bindForm(page)
  }
  if (isGuestHere()) gate()
  if (!hasBranchs) return
  for (const { id } of view.branchs) vimo.modules.branchs.updateSelectionItem(id)
  void showBranchs(pane)
}

/** Puts the branches in the order of their roads, and then into pages and onto the map. */
async function showBranchs(pane: JQuery): Promise<void> {
  const wrapper = pane.find('.branchSearchResultWrapper')
  const { branchs, origin } = view
  if (origin) {
    // Nobody may pick a branch that moves away under his finger.
    wrapper.attr('aria-busy', 'true').prop('inert', true)
    await branchList.showRoads(branchs, origin, true)
    wrapper.removeAttr('aria-busy').prop('inert', false)
    if (!wrapper[0]?.isConnected) return
  }
  vimo.modules.cart.selectAddress.paginate(view)
  void vimo.modules.home.drawMap(branchs, origin)
}

/** Only times that can be kept are offered; the one that was chosen stays as long as it is among them. */
function fillDueTimes(page: JQuery, mode: Mode): void {
  const { duetime } = vimo.datas.cart
  const times = page.find('.timeselection')
  vimo.functions.forms.timeSelection.generate(times, { mode, chosen: duetime })
  const offered = times.val()
  // Whoever goes on with his branch orders for the time that he reads here.
  if (isChosen(duetime) && offered && offered !== String(duetime)) vimo.modules.cart.duetime.set(String(offered))
}

function bindChoices(page: JQuery): void {
  const { account, cart } = vimo.modules
  page
    .on('change', '.timeselection', ({ target }) => {
      cart.duetime.set(target.value)
      cart.save()
    })
    .on('click', '.addAddress', () => account.addresses.add.init())
}

/** Binds what a way to order gives to choose from, each time that it is drawn. */
function _addr(pane: JQuery, _view: PageView): void {
  const { account, cart } = vimo.modules
  pane
    .off('.choice')
    .on('click.choice', '.undoRemoveAddress', ({ currentTarget }) => {
      account.addresses.undoRemove(rowOf(currentTarget).id!)
    })
    .on('click.choice', '.addressItem_address', ({ currentTarget }) => {
      const { id, branch, zone } = rowOf(currentTarget)
      // The order carries the device's position, which takes a while to find.
      vimo.functions.geoLocation.getPosition()
      cart.selectAddress.select(id!, branch, zone)
    })
    // Only the phone that the customer carries reads the code of his table.
    .on('click.choice', '.btnScanQR', () => vimo.cfg.mobile && !isKiosk() && scanTable())
    .on('click.choice', '.branchSelect', ({ currentTarget }) => {
      void cart.selectAddress.take({ branch: currentTarget.dataset.branchid! })
    })
}

const rowOf = (element: Element): DOMStringMap => $(element).closest<HTMLElement>('.addressRow')[0]!.dataset

/** Who has no address yet fills one in; the order goes there. */
function bindForm(page: JQuery): void {
  const form = page.find('#addAddressForm')
  const isGuest = isGuestHere()
  if (!view.typed?.id) form.find('#addressAutoComplete').val(vimo.datas.cart.homeSearch?._full ?? '')
  vimo.modules.account.addresses._form({
    id: view.typed?.id,
    form,
    thisAddress: view.typed,
    noFocus: page.find('.guestBasicInfosFields').length > 0,
    onPlaceChange: () => isGuest && gate(),
    cback(address) {
      if (outcomeOf(address, hasZones()) === 'served') vimo.modules.cart.selectAddress.goThere(address)
    },
  })
  const phone = ['home', 'mobile'].find((choice) => numberBehind(vimo.datas.user, choice))
  if (phone && !isGuest) setField(form, 'usePhone', phone)
}

/** The order has what it needs to go on from here. */
const continueBtn = (): boolean => {
  const { duetime, guest_clicked, mode } = vimo.datas.cart
  return isKiosk() || Boolean(guest_clicked) || (isChosen(mode) && isChosen(duetime))
}

const chosenIn = (name: string): string | null => {
  const value = $(`select[name="${name}"]`).val()
  return value ? String(value) : null
}
const setModeFromSelect = (): void => vimo.modules.cart.mode.set(chosenIn('selectAddressBranch.mode'))
const setDuetimeFromSelect = (): void => vimo.modules.cart.duetime.set(chosenIn('search.duetime'))

const page = { list, _addr, setGuestInfos, continueBtn, setModeFromSelect, setDuetimeFromSelect }
type PageMembers = typeof page
join(vimo.modules.cart.selectAddress, page)

declare module '../../../../core/vimo' {
  interface SelectAddress extends PageMembers {}
}
