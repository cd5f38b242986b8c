import { delivery, setContext } from '../../../../core/context'
import { $ } from '../../../../core/dom'
import { join } from '../../../../core/late'
import { escapeMarkup, textOf } from '../../../../core/markup'
import { question } from '../../../../core/page/dialog'
import { goTo } from '../../../../core/redirect'
import { isChosen } from '../../../../core/rules/chosen'
import { addressOf, isServed } from '../../../../core/rules/delivery'
import { isOn } from '../../../../core/rules/flags'
import { timeStep } from '../../../../core/rules/hours'
import { modesHere } from '../../../../core/state'
import { clocks, timeAt } from '../../../../core/time/clocks'
import { vimo } from '../../../../core/vimo'
import type { AddressRecord } from '../../../account/protocol'
import { isReached } from '../../../branchs/fcts'
import { tellServer } from '../../../branchs/selection'
import { hasZones } from '../../../branchs/zones'
import '../../../btnsCheck/btnsCheck'
import { dropOldRate } from '../../rules/measures'
import { pricing } from '../calculate/calculate'
import { isSearched, nextDueTime } from './fcts'
import { searchAnother, searchFor } from './search'
import { keepServer, takesOrder } from './servers'
import { senderTo } from './view'

const texts = 'cart.selectAddress'
const nameOf = (branch: string): string => `<b>${escapeMarkup(vimo.datas.branchs[branch]?.name ?? '')}</b>`

/**
 * The due time that the branch can keep. Where that isn't the wanted one, the customer is asked whether it will do: there is none
 * if not.
 */
async function settleDueTime(id: string, mode: string): Promise<string | undefined> {
  const { branchs, cart } = vimo.datas
  const branch = branchs[id]
  if (!branch) return undefined
  const wanted = wantedTime()
  // Whoever has chosen this branch for this time has already seen what it says about its hours.
  if (wanted && id === cart.branch) return wanted
  const clock = timeAt(branch, clocks.judging())
  const next = nextDueTime(
    { branch, mode, siteMode: vimo.cfg.site.mode, clock, duetime: wanted },
    timeStep(vimo.datas.options),
  )
  const isAgreed = next === (wanted || 'asap') || (await agreesToTime(id, next))
  return isAgreed ? (next ?? 'asap') : undefined
}

/** The branch can't have the order ready when the customer wants it: says so, and offers when it can. */
function agreesToTime(branch: string, next?: string): Promise<boolean> {
  const closed = `${texts}.closed`
  const time =
    next === 'asap'
      ? textOf('system.fields.timeSelection.asap')
      : next && vimo.functions.time.ConvertMinutesInTime(next)
  return question({
    title: `${nameOf(branch)} ${textOf(`${closed}.title`)}`,
    text: time ? `${textOf(`${closed}.next`)} <b>${time}</b>` : textOf(`${closed}.today`),
    yes: textOf(time ? `${closed}.takeNext` : `${closed}.seeMenu`),
    no: textOf('system.cancel'),
  })
}

/** The list of due times. On pages that have it, its choice counts, not the cart's. */
const list = (): JQuery => $('select[name="search.duetime"]').first()

function wantedTime(): string {
  const { duetime } = vimo.datas.cart
  const wanted = list().val() || duetime
  return isChosen(wanted) ? String(wanted) : ''
}

function setDueTime(time: string): void {
  vimo.modules.cart.duetime.set(time)
  list().val(time)
}

/** What the customer has chosen: a branch, with the address that it delivers to and the zone where that lies. */
interface Choice {
  branch: string
  zone?: string | null
  address?: string
  /** The page on which he stays. Otherwise he goes where his order leads. */
  route?: string
}

/** A branch that can't be reached shows its menu, but takes no order: the customer is asked whether that will do. */
function settleState(id: string): boolean | Promise<boolean> {
  const status = vimo.modules.branchs._fcts.checkStatus._init({ branch: id, isCartBranch: false })
  if (id === vimo.datas.cart.branch || isReached(status)) return true
  const offline = 'home.searchRes.modals.branchOffline'
  return question({
    title: `${nameOf(id)}: ${textOf(`${offline}.title`)}`,
    text: textOf(`${offline}.body`),
    yes: textOf(`${offline}.buttons.submit`),
    no: textOf('system.cancel'),
  })
}

/** Takes a branch for the order, and goes on. Nothing has changed when the customer doesn't want what comes with it. */
async function take(choice: Choice): Promise<void> {
  const { branch, address } = choice
  // Whoever says where his order goes wants it brought there, though he may have looked for a branch to fetch it from before.
  const isBrought = !!address && modesHere().includes('Delivery')
  const mode = isBrought ? 'Delivery' : (vimo.datas.cart.mode ?? 'Delivery')
  const time = (await settleState(branch)) && (await settleDueTime(branch, mode))
  if (!time) return
  vimo.modules.branchs.settleMenu(branch, () => {
    if (isBrought) vimo.modules.cart.mode.set(mode)
    setDueTime(time)
    goOnWith(choice)
  })
}

function goOnWith({ branch, zone, address, route }: Choice): void {
  const { datas, modules } = vimo
  const { cart } = datas
  if (address) {
    const own = ownAddress(address)
    // Several branches may deliver there: the customer has chosen this one.
    const isNew = !!own && keepServer(own, branch, zone)
    setContext({ userAddress: address })
    // Where the branch changes too, the server hears of both together.
    if (isNew && branch === cart.branch) tellServer(zone)
  }
  if (branch !== cart.branch) return modules.branchs.branchSelect(branch, zone, route)
  modules.cart.update()
  modules.cart.side.selectedAddress('body')
  modules.cart.side.selectedBranch('body')
  if (Number(cart.subtotal) > 0) modules.cart.selectAddress.pageCheck()
  else goTo('#!/home', 'selectAddress.select')
}

const ownAddress = (id: string): AddressRecord | undefined =>
  addressOf({ ...vimo.datas.cart, userAddress: id }, vimo.datas.user)

/**
 * Sends the order to an address that has just been saved, for which the server names the nearest branch. Whoever has searched for
 * it before has chosen among all that deliver there, and keeps his choice.
 */
function goThere({ id = '', branch }: AddressRecord): void {
  const { selectAddress } = vimo.modules.cart
  const { branch: chosen, searchOptions } = vimo.datas.cart
  if (isSearched(vimo.datas.cart, ownAddress(id)))
    void selectAddress.take({ branch: chosen!, zone: searchOptions?.zoneid, address: id })
  else selectAddress.select(id, branch?.uid, branch?.zone)
}

/** The branch that is known for an address may be no more, or its merchant may have drawn other zones. */
function delivers(id: string, address?: AddressRecord): boolean {
  const branch = Object.hasOwn(vimo.datas.branchs, id) ? vimo.datas.branchs[id] : undefined
  return !!branch && isServed({ ...delivery(), cart: { branch: id }, branch, address })
}

/** Sends the order to one of the customer's addresses, by the branch that delivers there. Without one, it is searched. */
function select(id: string, branch?: string | null, zone?: string | null): void {
  const { cart, user } = vimo.datas
  if (!cart.guest && user?.type === 'guest')
    return vimo.log('I', `Cannot continue, guest but no infos: customer ${user.id}, guest ${cart.guest}`)
  // A caterer is told with the quotation where to go.
  if (cart.mode === 'Catering') return goTo('#!/cart', 'selectAddress.select')
  const server = hasZones() ? branch : senderTo(ownAddress(id))
  if (!server || !delivers(server, ownAddress(id))) return searchFor(id)
  const known = { branch: server, zone }
  const isOwn = !cart.branch || cart.branch === server
  if (!hasZones() || (isOwn && takesOrder(server))) void vimo.modules.cart.selectAddress.take({ ...known, address: id })
  else searchAnother(id, known)
}

/** Sends the customer on once it is settled where his order goes. */
function pageCheck(): void {
  const { branch, subtotal, total } = vimo.datas.cart
  // The refresh, which drops an outdated rate too, is still at work.
  if (pricing.isShop) dropOldRate(pricing)
  const reasons = vimo.functions.btnsCheck(false, true)
  vimo.log(`selectAddress.pageCheck: branch ${branch}, subtotal ${subtotal}, ${JSON.stringify(reasons)}`)
  if (!Number(subtotal) && !Number(total)) goTo('#!/home', 'selectAddress.pageCheck')
  else goTo(reasons.length ? '#!/cart' : '#!/complements', 'selectAddress.pageCheck')
}

/** Lets the customer choose another address. If he leaves the page without one, he has the former one again. */
function change(): void {
  const { cart } = vimo.datas
  const { branch, userAddress, zoneid } = cart
  if (userAddress) cart.formerAddress = { branch, userAddress, zoneid }
  cart.category = 'featured'
  setContext({ userAddress: null, zoneid: null })
  vimo.modules.cart.save()
  vimo.modules.cart.side.selectedAddress('body')
  goTo('#!/cart/selectAddress/force', 'selectAddress.change')
}

/** The customer leaves the page on which he could choose another address. */
export function takeBackAddress(): void {
  const { cart, user } = vimo.datas
  const former = cart.formerAddress
  delete cart.formerAddress
  const address = former && addressOf({ ...cart, ...former }, user)
  if (!address || isOn(address.deleted) || cart.userAddress) return
  setContext(cart.branch === former.branch ? former : { userAddress: former.userAddress })
  vimo.modules.cart.update()
  vimo.modules.cart.side.selectedAddress('body')
}

const choice = { select, take, goThere, pageCheck, change }
type ChoiceMembers = typeof choice
join(vimo.modules.cart.selectAddress, choice)

declare module '../../../../core/vimo' {
  interface SelectAddress extends ChoiceMembers {}
}
