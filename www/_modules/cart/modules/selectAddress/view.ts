import { abroad } from '../../../../core/abroad'
import { hasAccount } from '../../../../core/customer'
import type { Point } from '../../../../core/functions/geolocation'
import { dialled } from '../../../../core/functions/phones'
import { atHand } from '../../../../core/late'
import type { BranchRecord } from '../../../../core/records'
import { serverOf } from '../../../../core/rules/delivery'
import { isOn, isTurnedOff } from '../../../../core/rules/flags'
import { isFilled } from '../../../../core/state'
import { type Mode, vimo } from '../../../../core/vimo'
import { hasZones } from '../../../branchs/zones'
import '../../../account/modules/addresses/addresses'
import { typedAddress } from '../../../account/modules/addresses/fcts'
import type { AddressRecord } from '../../../account/protocol'
import { modeOf } from '../../../branchs/fcts'
import { branchList } from '../../../home/branchList'
import type { BranchRow, ResultView } from '../../../home/protocol'
import { type AddressGroup, groupAddresses, type Served } from './fcts'
import { takesOrder } from './servers'

export interface AddressRow extends Served {
  id?: string
}

/** Everything that a visit of the page shows. The branches come with the mode that needs them. */
export interface PageView extends ResultView {
  types: AddressGroup<AddressRow>[]
  /** How many addresses are listed. */
  count: number
  modes: { mode: string }[]
  retail: boolean
  /** The customer orders without an account: he says who he is here. */
  guest: boolean
  /** The branch that he has chosen before. */
  currentBranch?: BranchRecord
  /** What is known of his address, from a guest's order or from the start screen's search: the form begins with it. */
  typed?: AddressRecord
  /** What the form is for. */
  formTitle: 'add' | 'confirm' | 'edit'
  /** A guest has searched with his address already. */
  confirmAddress: boolean
}

const isRetail = (): boolean => vimo.cfg.site.mode === 'retail'

export function pageView(): PageView {
  const { cart, user } = vimo.datas
  const addresses = addressRows()
  const { address } = cart.searchOptions ?? {}
  const searched = cart.homeSearch ?? (address && { ...address, _full: address.full })
  const typed = cart.guestAddress ?? (searched && typedAddress(searched))
  const confirmAddress = !!cart.homeSearch && !!cart.guest_clicked
  return {
    types: groupAddresses(addresses, { branch: cart.branch, servesAll: !hasZones() }),
    count: addresses.length,
    modes: vimo.modules.system.getAvailableModes(),
    branchs: [],
    showbranchs: true,
    origin: deviceOrigin(),
    retail: isRetail(),
    guest: Boolean(cart.guest) || (!hasAccount() && !user?.phone && !user?.mobile),
    currentBranch: isOffered(cart.branch) ? vimo.datas.branchs[cart.branch!] : undefined,
    mode: cart.mode,
    typed,
    formTitle: cart.guestAddress?.id ? 'edit' : confirmAddress ? 'confirm' : 'add',
    confirmAddress,
    ...atHand(vimo.modules.account.addresses).formView(typed),
  }
}

/** Where the device is, as far as it has been asked already. */
function deviceOrigin(): Point | undefined {
  const { latitude: lat, longitude: lng } = vimo.functions.geoLocation._position?.coords ?? {}
  return lat && lng ? { lat, lng } : undefined
}

/** The customer can choose the branch: it is no secret, and open to his account. */
function isOffered(id: string | null): boolean {
  const { enabled, stealth, address, name } = vimo.datas.branchs[id ?? ''] ?? {}
  const isListed = isOn(enabled) && !stealth && (isFilled(address) || !!name)
  return isListed && vimo.modules.branchs._fcts.userCanView(id)
}

/** The branches with their hours for a mode, the nearest first. */
export function branchRows(mode: Mode, origin?: Point): BranchRow[] {
  const rows = Object.values(vimo.datas.branchs)
    .filter(({ id }) => isOffered(id))
    .map((branch) => branchList.rowOf(branch, mode))
  branchList.arrange(rows, origin)
  return rows
}

/**
 * The branch that sends to an address where every branch sends everywhere: that of the order will do, or the one that the
 * server has found. Otherwise it is the nearest that takes orders.
 */
export function senderTo(address?: AddressRecord): string | undefined {
  const { branchs, cart } = vimo.datas
  // At some, customers only fetch what they have ordered.
  const delivers = (id?: string | null): boolean =>
    Object.hasOwn(branchs, id ?? '') && !isTurnedOff(modeOf(branchs[id!], 'Delivery')?.enabled)
  const known = [cart.branch, serverOf(address)].find(delivers)
  if (known) return known
  const [lat, lng] = [Number(address?.lat), Number(address?.lng)]
  const rows = branchRows('Delivery', lat && lng ? { lat, lng } : undefined)
  return (rows.find((row) => row.status_online && row.status_enabled && delivers(row.id)) ?? rows[0])?.id
}

function addressRows(): AddressRow[] {
  if (!hasAccount()) return []
  return Object.values(vimo.datas.user?.addresses ?? {})
    .filter(Boolean)
    .map(addressRow)
}

function addressRow(address: AddressRecord): AddressRow & Record<string, unknown> {
  const { branchs, cart, user } = vimo.datas
  const { _fcts, functions } = vimo.modules.branchs
  const id = hasZones() ? address.branch?.uid || (isRetail() && cart.branch) || undefined : senderTo(address)
  const branch = id && _fcts.userCanView(id) ? branchs[id] : undefined
  const zone = address.branch?.zone ?? address.zone?.zone ?? (isRetail() ? vimo.cfg.site.id : '')
  const hours = branch && atHand(functions).branchOpenHoursForDay({ branch, mode: 'Delivery' })
  // Another one may deliver there too: who chooses the address finds out.
  const isOffline = !!branch && !takesOrder(branch.id)
  const phone = branch && isOffline ? functions.branchPhone(branch) : ''
  const { usePhone: _, ...plain } = address
  return {
    ...plain,
    id: address.id,
    branchid: branch?.id,
    branch: branch && {
      ...branch,
      hours,
      fees: Number(branch.configs?.zones?.[zone]?.fees) || false,
    },
    zone,
    // Its branch is no more, or nobody has looked for one: others may deliver there.
    isUnasked: !branch && (!!id || !address.lastgeocoderesult),
    isOffline,
    isRemoved: isOn(address.deleted),
    canGoThere: !isOn(address.deleted),
    abroad: abroad(address),
    isDefault: isOn(address.isDefault),
    isBusiness: address.addresstype === 'commercial',
    isResidential: address.addresstype !== 'commercial',
    phone: vimo.modules.account.getUserPhone(user, address),
    branchphone: phone,
    branchphonelink: dialled(phone),
    avail: branch && !isOffline ? 1 : 0,
    cls: !isOffline && (branch || isRetail()) ? 'well' : 'alert alert-warning',
  }
}
