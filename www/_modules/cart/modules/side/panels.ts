import { abroad } from '../../../../core/abroad'
import { onPageClick } from '../../../../core/clicks'
import { setContext } from '../../../../core/context'
import { onCustomerLeaves } from '../../../../core/customer'
import { $, type Target } from '../../../../core/dom'
import { dialled } from '../../../../core/functions/phones'
import { escapeMarkup } from '../../../../core/markup'
import { addressOf, destinationOf } from '../../../../core/rules/delivery'
import { isOn } from '../../../../core/rules/flags'
import { isFilled } from '../../../../core/state'
import { render, template } from '../../../../core/templates'
import { clocks, timeAt, zoneNote } from '../../../../core/time/clocks'
import { vimo } from '../../../../core/vimo'
import { until } from '../../../../core/wait'
import type { AddressRecord, Phone } from '../../../account/protocol'
import { hours, linesOf } from '../../../branchs/hours'
import { isOnlyBranch } from '../../../branchs/selection'
import { type ChoicesView, choicesView } from '../../choices'
import { zoneView } from './fcts'
import './panelTemplate'

/** A panel waits this long for its records. What brings them later draws it too. */
const patience = 30_000

/** The pending wait of each place: a newer one takes over. */
const waits = { address: new WeakMap<Element, () => void>(), branch: new WeakMap<Element, () => void>() }

function drawWhen(
  kind: keyof typeof waits,
  container: Target,
  ready: () => boolean,
  draw: (place: JQuery) => void,
): void {
  for (const place of $(container as JQuery).toArray()) {
    waits[kind].get(place)?.()
    const stop = until(ready, { every: 200, limit: patience }, () => place.isConnected && draw($(place)))
    waits[kind].set(place, stop)
  }
}

/** The customer's addresses are there, or he does without. */
function hasAddresses(): boolean {
  const { cart, user } = vimo.datas
  if (cart.guest_clicked) return true
  const own = user?.addresses
  // As long as the list is on its way, nobody knows that the chosen one is gone.
  const chosen = own?.[cart.userAddress ?? '']
  // He may have removed it on another device.
  const isGone = own ? !chosen || isOn(chosen.deleted) : !!user && !user.id
  // The address "takeout" stands for a catering that the customer picks up: it is none of his own.
  const isPickedUp = cart.mode === 'Catering' && cart.userAddress === 'takeout'
  if (cart.userAddress && !isPickedUp && isGone) settleZone({ userAddress: null })
  return isFilled(own)
}

type AddressView = Omit<AddressRecord, 'phone'> & { phone: Phone | false }

/** The address that the order goes to: the chosen one, or what a guest has typed. */
export function chosenAddress(): AddressView | false {
  const { cart, user } = vimo.datas
  const chosen = addressOf(cart, user)
  if (chosen && chosen !== cart.guestAddress) {
    const phone = vimo.modules.account.getUserPhone(user, chosen)
    return { ...chosen, phone: !!phone && typeof phone.number === 'string' && phone }
  }
  if (user?.type !== 'guest' || cart.mode !== 'Delivery') return false
  if (chosen) return { ...chosen, phone: false }
  const { _full, ...typed } = cart.homeSearch ?? {}
  // Whoever takes no suggestion has typed number and street in one.
  const address = typed.street ? typed : { ...typed, stnumber: '', street: _full }
  return !!(address.street || address.zipcode) && { ...address, phone: false }
}

/** The zone that the address lies in is the one whose fees the order pays. */
function settleZone(change: Parameters<typeof setContext>[0] = {}): void {
  const { cart } = vimo.datas
  const former = cart.zoneid ?? null
  setContext(change)
  if (cart.zoneid === former) return
  vimo.modules.cart.update()
  // The branch tells what a delivery there costs.
  vimo.modules.cart.side.selectedBranch()
}

/** Shows the chosen address in each place for it inside the container. */
export function selectedAddress(container: Target): void {
  drawWhen('address', container, hasAddresses, (place) => {
    settleZone()
    const selectedaddress = chosenAddress()
    const isOwn = !!vimo.datas.user?.addresses?.[vimo.datas.cart.userAddress ?? '']
    if (selectedaddress && isOwn && !isCalledFor()) {
      const { stnumber, street, city, zipcode } = selectedaddress
      const lines = [
        [stnumber, street],
        [city, zipcode],
      ]
      tellHeader(
        lines.map((line) => line.filter(Boolean).join(' ')),
        'delivery',
      )
    }
    const view = { selectedaddress, abroad: selectedaddress && abroad(selectedaddress) }
    const html = render('selectedAddressInfos', () => template.cart.side.layout.selectedAddressInfos(), view)
    for (const wrapper of place.find('.selectedAddressWrapper').toArray()) vimo.layout.outContent(wrapper, html)
    place
      .find('.changeAddress')
      .off('click')
      .on('click', (event) => {
        event.preventDefault()
        vimo.modules.cart.getPosition(() => vimo.modules.cart.selectAddress.change())
      })
    vimo.modules.cart.side.bindAddress()
  })
}

/** Fills the place for an address in a merchant's own header. */
function tellHeader(lines: string[], mode: 'delivery' | 'carryout'): void {
  const slot = $('#customHeader .address').attr('data-mode', mode)
  if (!slot.length) return
  const text = (): string => template.system.base.customHeader.selectedAddressInfo()
  const view = { address: lines.map(escapeMarkup).join('<br>'), mode }
  vimo.layout.outContent(slot, render('customheaderAddr', text, view, vimo.modules.system._tpls))
}

// Where he lives is nobody else's business. A guest whose session alone has ended is still there.
onCustomerLeaves(() => {
  if (!vimo.datas.cart.guest) $('.selectedAddressWrapper, #customHeader .address[data-mode="delivery"]').empty()
})

/** The hours of today and tomorrow, where the branch offers the mode at all. */
function hoursView(): object {
  const { branchs, cart } = vimo.datas
  const branch = branchs[cart.branch ?? '']!
  if (!isOn(branch.configs?.modes?.[cart.mode ?? '']?.enabled)) return {}
  const today = timeAt(branch, clocks.showing()).weekday
  return {
    ...hours.branchOpenHoursForDay({ branch }),
    tomorrow: hours.branchOpenHoursForDay({ branch, day: today + 1 }).today,
  }
}

/** Where the order of the cart goes, how, and when it is due. */
export function choicesNow(): ChoicesView {
  const { branchs, cart, user } = vimo.datas
  const { catering, mode } = cart
  const isCatering = mode === 'Catering'
  return choicesView({
    ...cart,
    from: branchs[cart.branch ?? ''],
    to: isCatering ? destinationOf(cart, user) : mode === 'Delivery' && chosenAddress(),
    due: isCatering ? catering?.duedate || cart.duedate : cart.duetime,
  })
}

/** What goes by the clock, and by how much the branch has to do. */
const timesNow = (): string =>
  JSON.stringify([hoursView(), choicesNow(), vimo.modules.branchs.functions.branchIsOpen({ isCartBranch: false })])
/** The same as it was drawn last. */
let drawnTimes: string | undefined

/** Brings what the page says of the chosen branch's times up to date; true when it was out of date. */
export function followTimes(): boolean {
  if (!drawnTimes || !chosenBranch() || drawnTimes === timesNow()) return false
  vimo.modules.cart.side.selectedBranch()
  return true
}

const chosenBranch = (): boolean => !!vimo.datas.branchs[vimo.datas.cart.branch ?? '']?.address?.stnumber
/** The customer comes to the only branch: its address is that of the order, not his own. */
const isCalledFor = (): boolean => vimo.datas.cart.mode === 'Carryout' && isOnlyBranch()

/** Shows the chosen branch in each place for it inside the container. */
export function selectedBranch(container: Target): void {
  drawWhen('branch', container, chosenBranch, drawBranch)
}

function drawBranch(place: JQuery): void {
  const { cfg, datas, modules } = vimo
  const { cart } = datas
  const branch = datas.branchs[cart.branch!]!
  drawnTimes = timesNow()
  const isShop = cfg.site.mode === 'retail'
  const phone = modules.branchs.functions.branchPhone(branch)
  const { leadTime, table, when } = choicesNow()
  const name = `<b>${escapeMarkup(branch.name ?? '')}</b>`
  const lines = linesOf(branch.address ?? {})
  const address = lines.map(escapeMarkup).join('<br>')
  const isOnly = isOnlyBranch()
  if (isCalledFor()) tellHeader(lines, 'carryout')
  const html = render('selectedBranchInfos', () => template.cart.side.layout.selectedBranchInfos(), {
    restaurant: Number(!isShop),
    retail: Number(isShop),
    enabled: isOn(branch.enabled),
    online: isOn(branch.online),
    branchname: name,
    branchaddress: address,
    branchzoneinfos: cart.mode === 'Delivery' && zoneView(branch.configs?.zones?.[cart.zoneid ?? '']),
    branchphone: phone,
    branchphonelink: dialled(phone),
    hours: hoursView(),
    isopen: modules.branchs.functions.branchIsAvailableForOrdering(branch.id),
    mode: cart.mode,
    duetime: ` ${when}`,
    leadTime,
    table,
    zoneNote: zoneNote(branch),
    isOnlyBranch: isOnly,
  })
  const wrappers = place.find('.selectedBranchWrapper')
  for (const wrapper of wrappers.toArray()) vimo.layout.outContent(wrapper, html)
  wrappers.filter('#site-menu *').addClass('collapsed')
  if (isOnly) wrappers.find('.inlineEditBranch').hide()
  for (const slot of place.find('.selectedBranchAdress').toArray())
    vimo.layout.outContent(slot, `${name}<br>${address}`)
  modules.branchs.updateHealth(branch)
  bindBranch(place)
}

onPageClick('.businessHoursSidebar', (_link, event) => {
  event.preventDefault()
  vimo.modules.cart.openHours()
})

onPageClick('.changeTime', (_link, event) => {
  event.preventDefault()
  vimo.modules.branchs.changeTime()
})

function bindBranch(place: JQuery): void {
  // Only that in the menu of small screens opens and closes.
  for (const wrapper of place.find('.selectedBranchWrapper').toArray())
    bindToggle($(wrapper).find('.branchInfosToggle button'), $(wrapper))
  place
    .find('.changeBranch')
    .off('click')
    .on('click', (event) => {
      event.preventDefault()
      const { branchs, cart } = vimo.modules
      // Below the panel, there are also mode and time to change.
      if (event.currentTarget.matches('.inlineEditBranch')) cart.getPosition(() => branchs.changeBranch())
      else branchs.changeTime()
    })
}

function bindToggle(button: JQuery, panel: JQuery): void {
  button.off('click').on('click', () => {
    const isClosed = panel.toggleClass('collapsed').hasClass('collapsed')
    button.attr('aria-expanded', String(!isClosed))
    button.find('.toggleIcon').toggleClass('fa-caret-down', isClosed).toggleClass('fa-caret-up', !isClosed)
  })
}

/** In the menu of small screens, the address shows when it is asked for. */
export function bindAddress(): void {
  const panel = $('.site-menu-inner .selectedAddress').addClass('collapsed')
  bindToggle(panel.find('.addressInfosToggle button'), panel)
}
