import type { Cart, CustomerRecord } from '../../../../core/records'
import { isOn } from '../../../../core/rules/flags'
import type { AddressRecord } from '../../../account/protocol'
import { judgeHours, type OrderQuestion } from '../../../branchs/fcts'
import { plainZipcode } from '../../../signin/fcts'

/** What tells whether a customer needs the page on which he chooses where his order goes. */
export interface Visit {
  /** He has come to choose anew. */
  isForced: boolean
  cart: Pick<
    Cart,
    | 'branch'
    | 'guest'
    | 'guest_clicked'
    | 'guestAddress'
    | 'guestInfos'
    | 'inhouse_config'
    | 'mode'
    | 'subtotal'
    | 'total'
    | 'userAddress'
  >
  user: CustomerRecord | null
  /** The branch of his order is one of the site's. */
  isBranchKnown: boolean
  isKiosk: boolean
}

const isEmpty = (record: object | null): boolean => !Object.keys(record ?? {}).length

/** Where a customer goes on who has chosen already; nothing when there is something to choose. */
export function exitOf({ isForced, cart, user, isBranchKnown, isKiosk }: Visit): string | undefined {
  const { guest, guest_clicked, guestAddress, guestInfos, mode, userAddress } = cart
  // The page of complements sends whoever has no branch back here.
  const onward = isBranchKnown && (Number(cart.subtotal) || Number(cart.total)) ? '#!/complements' : '#!/home'
  if (isEmpty(user) && !guestInfos && !guest_clicked && !guest) return '#!/home'
  if (!isForced) {
    // His address names the branch of a delivery. What he picks up has none before he chooses it.
    if (guestAddress?.branch?.uid && (cart.branch || !mode || mode === 'Delivery')) return '#!/home'
    const isComplete = !guest && guestInfos?.signup?.firstname && user?.addresses?.[userAddress ?? '']
    if (isBranchKnown && isComplete) return onward
    if (isBranchKnown && guestAddress && mode === 'Carryout') return '#!/complements'
  }
  // The start screen sends a delivery without its address back here, at a kiosk too.
  const isSettled = (cart.branch && mode === 'Inhouse' && cart.inhouse_config) || (isKiosk && mode !== 'Delivery')
  // Whoever has scanned his table first still has to say who he is: the next pages send him back. Later he may want to mend that.
  const isNameless = !guestInfos?.signup?.firstname && onward === '#!/complements'
  return isSettled && !(guest && (isNameless || isForced)) ? onward : undefined
}

/** An address, with what its group depends on. */
export interface Served {
  isDefault?: unknown
  /** The branch that delivers there, as far as the customer may order from it. */
  branchid?: string
  /** That branch takes orders. */
  avail: 0 | 1
}
export interface AddressGroup<Row> {
  type: 'matching' | 'nonmatching'
  /** Its banner says how the addresses go with the branch of the order. */
  info_show: boolean
  info_alertType: 'success' | 'warning'
  plural: '' | 'plural'
  addresses: Row[]
}

/** The addresses that go with the branch of the order, the default one always among them, and the others. */
export function groupAddresses<Row extends Served>(
  rows: Row[],
  { branch, servesAll }: { branch?: string | null; servesAll: boolean },
): AddressGroup<Row>[] {
  const isServed = ({ branchid }: Row): boolean => servesAll || (!!branch && branchid === branch)
  const matches = (row: Row): boolean => isServed(row) || isOn(row.isDefault)
  const group = (type: AddressGroup<Row>['type'], addresses: Row[]): AddressGroup<Row> => ({
    type,
    // Above a default address to which another branch delivers, the good news would be wrong.
    info_show:
      !!branch && addresses.some(({ branchid }) => branchid) && (type === 'nonmatching' || addresses.every(isServed)),
    info_alertType: type === 'matching' ? 'success' : 'warning',
    plural: type === 'nonmatching' && addresses.length > 1 ? 'plural' : '',
    addresses,
  })
  const others = rows.filter((row) => !matches(row)).sort((one, other) => other.avail - one.avail)
  return [group('matching', rows.filter(matches)), group('nonmatching', others)]
}

/**
 * The next due time of the day that a branch can keep: the wanted one if it can, else as soon as possible, else the first
 * later one. Nothing when it takes no more orders today.
 */
export function nextDueTime(question: Omit<OrderQuestion, 'now'>, step: number): string | undefined {
  const { duetime: wanted, clock } = question
  const canKeep = (duetime: Cart['duetime']): boolean => judgeHours({ ...question, duetime }).isInHours
  // A time that has passed counts as now for who has chosen it in time.
  const hasPassed = Number(wanted) < clock.minutes
  if (wanted && !hasPassed && canKeep(wanted)) return String(wanted)
  if (canKeep('asap')) return 'asap'
  for (let due = clock.minutes + step - (clock.minutes % step); due < 1440; due += step)
    if (canKeep(due)) return String(due)
  return undefined
}

/** The branch of the order was chosen among those that a search had found for this very address. */
export function isSearched({ branch, searchOptions }: Cart, address?: AddressRecord): boolean {
  const { address: searched, branch: chosen, zoneid } = searchOptions ?? {}
  if (!searched || !zoneid || !address?.stnumber || !branch || chosen?.id !== branch) return false
  const [here, there] = [searched, address].map(({ zipcode }) => plainZipcode(zipcode).toUpperCase())
  return here === there && !!searched.full?.includes(address.stnumber)
}
