import { delivery, setContext } from '../../../../core/context'
import { onCustomerLeaves } from '../../../../core/customer'
import { join } from '../../../../core/late'
import type { EventMessage } from '../../../../core/protocol'
import { serverOf } from '../../../../core/rules/delivery'
import { vimo } from '../../../../core/vimo'
import type { AddressRecord } from '../../../account/protocol'
import { tellServer } from '../../../branchs/selection'
import { branchList } from '../../../home/branchList'
import type { BranchRow, SearchAnswer } from '../../../home/protocol'
import { cart } from '../../cart'

// Several branches may deliver to an address: the server tells which. The one that is kept with it is only the latest.

/** Milliseconds after which a search without an answer is given up. */
const patience = 15_000

/** An answer doesn't name its address: one question is out at a time. */
const questions: { address: string; take(answer?: SearchAnswer): void }[] = []
let timer: ReturnType<typeof setTimeout> | undefined

function ask(): void {
  const [next] = questions
  if (!next) return
  const datas = { search: { id: next.address, mode: 'Delivery' } }
  vimo._emit({ module: 'branchs', action: 'searchByAddress', refModule: 'cart', datas } as EventMessage)
  timer = setTimeout(end, patience)
}

function end(answer?: SearchAnswer): void {
  clearTimeout(timer)
  questions.shift()?.take(answer)
  ask()
}

onCustomerLeaves(() => {
  clearTimeout(timer)
  for (const { take } of questions.splice(0)) take()
})

/** Asks which branches deliver to an address of the customer; nothing when no answer comes. */
export const searchServers = (address: string): Promise<SearchAnswer | undefined> =>
  new Promise((take) => {
    if (questions.push({ address, take }) === 1) ask()
  })

/** The branch can have the order ready when it is wanted. */
export const takesOrder = (branch: string): boolean =>
  (vimo.modules.branchs._fcts.checkStatus._init({ branch, mode: 'Delivery', isCartBranch: false }) || undefined)
    ?.global === true

/** Who makes the order, of those that deliver to its address: the first of the wanted ones that can, else the only one that can. */
export function serverAmong(rows: BranchRow[], wanted: (string | null | undefined)[]): BranchRow | undefined {
  const able = rows.filter(({ id }) => takesOrder(id))
  const [chosen] = wanted.flatMap((id) => able.find((row) => row.id === id) ?? [])
  return chosen ?? (able.length === 1 ? able[0] : undefined)
}

/** Keeps with an address who delivers there; nobody without a branch. True when that is news. */
export function keepServer(address: AddressRecord, uid?: string, zone?: string | null): boolean {
  const { branch } = address
  if (uid && branch?.uid === uid && (!zone || branch.zone === zone)) return false
  const name = vimo.datas.branchs[uid ?? '']?.name
  address.branch = uid ? { uid, ...(zone && { zone }), name } : undefined
  address.geo_branchID = uid
  address.zone = undefined
  address.lastgeocoderesult ||= 'SUCCESS'
  return true
}

/** Finds out who delivers to the address of the order, which stays at its branch if that does too. False without an answer. */
async function findServer(address: AddressRecord): Promise<boolean> {
  const answer = await searchServers(address.id!)
  if (!answer) return false
  const { branch } = vimo.datas.cart
  const rows = branchList.rowsOf(answer)
  const own = rows.find(({ id }) => id === branch)
  const server = own ?? serverAmong(rows, [serverOf(address)]) ?? rows.find(({ id }) => takesOrder(id)) ?? rows[0]
  // The former zone may be no more.
  address.branch = undefined
  keepServer(address, server?.id, server?.zoneid)
  if (own && delivery().address === address) {
    setContext({})
    tellServer(own.zoneid)
    cart.update()
  }
  return true
}

const members = { findServer, selectBranchResult: ({ datas }: { datas: SearchAnswer }): void => end(datas) }
join(cart.selectAddress, members)

type Members = typeof members
declare module '../../../../core/vimo' {
  interface SelectAddress extends Members {}
}
