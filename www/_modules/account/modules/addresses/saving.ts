import { changed } from '../../../../core/changed'
import { setContext } from '../../../../core/context'
import { icon, textOf } from '../../../../core/markup'
import { ask, refused } from '../../../../core/page/ask'
import { isOn } from '../../../../core/rules/flags'
import { isGuestHere } from '../../../../core/state'
import { addTemplates, render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import { hasZones } from '../../../branchs/zones'
import { plainZipcode } from '../../../signin/fcts'
import { readAddress } from '../../addressRecord'
import { tellOtherTabs } from '../../charging'
import type { AddressRecord } from '../../protocol'
import { type Addresses, type AddressFields, type AddressRequest, markDefault, outcomeOf, requestFor } from './fcts'
import { fieldOf, frameOf } from './fields'

/** The address as the server has kept it, with the mark by which the form finds its own answer. */
export type SavedAddress = AddressRecord & { cbackid?: number }

const result = 'account.addresses.edit.result'

/** What has become of an address that was saved, and what to do where it can't be used. */
const outcome = (): string => /* html */ `
{{#isLost}}<div class="alert alert-danger" role="alert">${icon('warning')} ${textOf('account.address.noAnswer')}</div>{{/isLost}}
{{#isUnknown}}<div class="alert alert-warning warAddress AddressWarning" role="alert">${icon('map-marker')} ${textOf('account.address.geolocateFailed')}</div>{{/isUnknown}}
{{#isSaved}}<div class="alert alert-success addressSaved" role="status">${icon('check')} ${textOf(`${result}.saved`)}!</div>{{/isSaved}}
{{#branch}}<div class="alert alert-success" role="status">${textOf(`${result}.availablebranch`)}<br><b>{{branch}}</b></div>{{/branch}}
{{#isUnserved}}<div class="alert alert-warning noBranchAvailable" role="alert">${icon('warning')} ${textOf(`${result}.nobranchavailable`)} ${textOf(`${result}.tryAnother`)}</div>{{/isUnserved}}`

addTemplates('account', { addresses: { outcome } })

/** New addresses that had no answer, by their forms, with those that were known before. */
const lost = new WeakMap<HTMLElement, { typed: AddressFields; known: Addresses }>()

/** Such an address, if the server has made it all the same: it tells all of them over a new connection. */
function madeBefore(form: HTMLElement): AddressRecord | undefined {
  const { known, typed } = lost.get(form) ?? {}
  const placeOf = ({ stnumber, zipcode }: AddressRecord): string => `${stnumber} ${plainZipcode(zipcode).toUpperCase()}`
  return Object.values((typed && vimo.datas.user?.addresses) ?? {}).find(
    (one) => !Object.hasOwn(known!, one.id!) && placeOf(one) === placeOf(typed!),
  )
}

/** Sends what the form holds, and tells in it what has become of the address. */
export async function save(
  form: JQuery,
  address: AddressFields,
  then?: (address: AddressRecord) => void,
): Promise<void> {
  const { cfg, datas } = vimo
  const guestInfos = isGuestHere() ? (datas.cart.guestInfos ?? {}) : undefined
  const known = datas.user?.addresses ?? {}
  const id = address.id || madeBefore(form[0]!)?.id || ''
  const request = requestFor(
    { ...address, id },
    {
      user: datas.user,
      guestInfos,
      site: cfg.site.id,
      language: cfg.language,
      place: cfg.user.geoip?.ll,
    },
  )
  lock(form, true)
  let answer = await send(request)
  if (!answer && !id && !guestInfos) {
    lost.set(form[0]!, { typed: address, known })
    answer = madeBefore(form[0]!)
    if (!answer && vimo.socket?.connected) vimo._socket.renew()
  }
  lock(form, false)
  const isKept = Boolean(answer?.lastgeocoderesult)
  show(form, isKept ? answer : undefined)
  if (!answer || !isKept) return
  vimo.log('I', `Address ${answer.id} has been saved: ${outcomeOf(answer, hasZones())}`)
  // Whoever mends a new address and saves it again has one address, not two.
  fieldOf(form, 'id').val(answer.id ?? '')
  editAddressAnswer({ datas: answer })
  tellOtherTabs()
  then?.(withoutMark(answer))
}

const waiting = new Map<number, (answer?: SavedAddress) => void>()
let latest = 0

/** Two forms may be saved at the same time: each gets the answer that bears its mark. */
function send(request: AddressRequest): Promise<SavedAddress | undefined> {
  const cbackid = Math.max(Date.now(), latest + 1)
  latest = cbackid
  const datas = { ...request, cbackid }
  // Sent twice, a new address would be there twice.
  const asked = request.address.id
    ? ask('account/editAddress', datas)
    : ask('account/editAddress', datas, { once: true })
  return new Promise((resolve) => {
    waiting.set(cbackid, resolve)
    void asked.then((reply) => {
      const answer = reply === refused ? undefined : reply
      const mark = waiting.has(answer?.cbackid ?? 0) ? answer!.cbackid! : cbackid
      waiting.get(mark)?.(answer)
      waiting.delete(mark)
    })
  })
}

function withoutMark({ cbackid: _, ...address }: SavedAddress): AddressRecord {
  readAddress(address)
  return address
}

/** Keeps an address that the server has saved, also one that comes from another tab or too late for its form. */
export function editAddressAnswer({ datas }: { datas: SavedAddress }): void {
  const { branchs, user } = vimo.datas
  const address = withoutMark(datas)
  const { id, branch } = address
  if (!id || !address.lastgeocoderesult || !user) return
  if (isGuestHere()) {
    setContext({ guestAddress: address })
    // He has an id now. `null` says that no cards will come.
    if (address.userid) Object.assign(user, { id: address.userid, cards: null, loyaltyCards: null })
    vimo.modules.cart.save()
  } else {
    if (branch?.uid && Object.hasOwn(branchs, branch.uid)) branch.name = branchs[branch.uid]!.name
    user.addresses = { ...user.addresses, [id]: address }
    if (isOn(address.isDefault)) markDefault(user.addresses, id)
    if (location.hash.startsWith('#!/account/addresses')) vimo.modules.account.addresses.list.redraw()
  }
  changed()
  vimo.modules.cart.side.selectedAddress('body')
  // A carrier's price holds for the address that it was asked for.
  if (!hasZones()) vimo.modules.cart.reprice()
}

function lock(form: JQuery, isSaving: boolean): void {
  const frame = frameOf(form)
  form.prop('inert', isSaving).attr('aria-busy', String(isSaving))
  frame.find('.saveAddress').prop('disabled', isSaving)
  frame.find('.noAddrMatchForGuest').prop('hidden', true)
  if (isSaving) form.find('.addAddressFormResult').empty()
  label(frame, isSaving ? 'saving' : 'save')
}

/** The button says how far the address has come. */
function label(frame: JQuery, state: 'save' | 'saving' | 'saved'): void {
  frame.find('.saveAddress > span').prop('hidden', true).filter(`.${state}_btn_lbl`).prop('hidden', false)
}

/** Milliseconds for which the button says that the address is saved. */
const savedPause = 3000

function show(form: JQuery, address?: SavedAddress): void {
  const frame = frameOf(form)
  const became = address && outcomeOf(address, hasZones())
  const isUnserved = became === 'unserved'
  const branch = vimo.datas.branchs[address?.branch?.uid ?? '']
  const view = {
    isLost: !became,
    isUnknown: became === 'unknown',
    isUnserved: isUnserved && !isGuestHere(),
    isSaved: became === 'served' || (isUnserved && !isGuestHere()),
    branch: vimo.cfg.site.mode !== 'retail' && branch?.name,
  }
  const place = form.find('.addAddressFormResult')
  vimo.layout.outContent(
    place,
    render('addAddressOutcome', () => template.account.addresses.outcome(), view),
  )
  frame.find('.noAddrMatchForGuest').prop('hidden', !(isUnserved && isGuestHere()))
  vimo.scrollTo(isUnserved && isGuestHere() ? frame : place, 300)
  // Without an answer or a known place, it has to be saved again.
  if (!became || became === 'unknown') return
  label(frame, 'saved')
  setTimeout(() => !form.prop('inert') && label(frame, 'save'), savedPause)
}

declare module '../../../../core/templates' {
  interface AddressTemplates {
    outcome: typeof outcome
  }
}
