import { asTyped } from './functions/strings'
import { byId } from './merge'
import type { BranchRecord, Cart } from './records'
import { isFilled, isKiosk, readRecord, storeKey } from './state'
import { vimo } from './vimo'

// Who comes back sees the menu of his branch before the list of all branches has come.

type Branchs = Record<string, BranchRecord>
/** What the store keeps: the chosen branch, and the one whose menu it uses. */
interface Kept {
  menu: string
  branchs: Branchs
}
let restored: Branchs = {}

export function keepBranchs(): void {
  const { branchs, cart } = vimo.datas
  if (!isFilled(branchs)) return
  const own = cart.branch ?? ''
  const menu = vimo.modules.branchs.getCentralMenuBranch(own)
  const kept: Kept = { menu, branchs: { [own]: branchs[own]!, [menu]: branchs[menu]! } }
  vimo.storage.setItem(storeKey('branchs'), JSON.stringify(kept))
}

/**
 * The branches with which the page starts. They are found by their ids, but not listed: whoever counts or offers branches
 * sees none until all have come.
 */
export function restoreBranchs({ branch, mode }: Cart): Branchs {
  const { branchs } = (readRecord(vimo.storage.getItem(storeKey('branchs'))) ?? {}) as Partial<Kept>
  restored = (!isKiosk() && mode && branchs?.[branch ?? ''] && branchs) || {}
  const hidden = Object.entries(restored).map(([id, value]) => [id, { value, writable: true, configurable: true }])
  return Object.defineProperties({}, Object.fromEntries(hidden))
}

/** The settings of a branch that decide on its menu, as a text to compare. */
const factsOf = ({ configs, timezone }: BranchRecord): string =>
  JSON.stringify([timezone, configs?.menu, configs?.pos?.centralmenu])

/**
 * Reads the texts of a record, such as a branch or an address, as people write them, in place: the server has accents and signs
 * as character references.
 */
export function readTexts(record: unknown): void {
  if (typeof record !== 'object' || !record) return
  for (const [field, text] of Object.entries(record))
    if (typeof text === 'string' && text.includes('&')) Object.assign(record, { [field]: asTyped(text) })
}

/** The branches by their ids. */
export function readBranchs(given: Branchs | BranchRecord[] | null | undefined): Branchs {
  const branchs = byId(given)
  for (const branch of Object.values(branchs)) for (const part of [branch, branch.address]) readTexts(part)
  return branchs
}

/** Takes the list of all branches. The menu that shows may be that of a branch which has changed since, or is no more. */
export function takeBranchs(given: Branchs | BranchRecord[] | null | undefined): void {
  const branchs = readBranchs(given)
  const shown = Object.entries(restored)
  restored = {}
  vimo.datas.branchs = branchs
  if (shown.every(([id, branch]) => branchs[id] && factsOf(branch) === factsOf(branchs[id]))) return
  vimo.storage.removeItem(storeKey('branchs'))
  location.reload()
}
