import { join } from '../../core/late'
import { vimo } from '../../core/vimo'

/** A table of the restaurant, as its code names it. */
export interface TableConfig {
  id: string
  location: string
  version: string
}
export type TableCheck =
  ({ result: 'success'; branch: string } & TableConfig) | { result: string; code?: string; [field: string]: unknown }

/** What the server tells of a code. */
interface Details {
  result?: string
  data?: { siteid?: string; branch?: string | number; type?: string; id: string; location: string }
}

/** Milliseconds for which the server is waited for. */
const patience = 20_000

/** The address that a code holds, where it is one of the ordering server: no other one gets to know of the device. */
function addressIn(text: string): URL | undefined {
  if (!URL.canParse(text)) return undefined
  const base = new URL(vimo.serverurl || '/', location.href)
  const address = new URL(text)
  const isOwn = address.origin === base.origin && address.pathname.startsWith(`${base.pathname.replace(/\/$/, '')}/`)
  return isOwn ? address : undefined
}

/** A record as forms send it: "device[location][latitude]". */
function fieldsOf(name: string, value: unknown): [string, string][] {
  if (typeof value !== 'object' || !value) return [[name, String(value ?? '')]]
  return Object.entries(value).flatMap(([key, inner]) => fieldsOf(`${name}[${key}]`, inner))
}

async function fetchDetails(address: URL): Promise<Details | undefined> {
  address.search = '?getDetails=1'
  address.hash = ''
  const body = new URLSearchParams(fieldsOf('device', vimo.vars.device || {}))
  try {
    const answer = await fetch(address, { method: 'POST', body, signal: AbortSignal.timeout(patience) })
    return answer.ok ? ((await answer.json()) ?? {}) : undefined
  } catch (error) {
    vimo.log('W', `The details of a table couldn't be had: ${(error as Error).message}`)
    return undefined
  }
}

async function check(text: string, expected?: string): Promise<TableCheck> {
  const failure = (code: string, more: object = {}): TableCheck => ({ ...more, result: 'error', code })
  const address = addressIn(text)
  if (!address) return failure('wrong_customer')
  const answer = await fetchDetails(address)
  if (!answer) return failure('network_error')
  const { data, ...rest } = answer
  if (rest.result !== 'success') return { ...rest, result: rest.result ?? 'error' }
  if (String(data?.siteid) !== String(vimo.cfg.site.id)) return failure('wrong_customer')
  if (!data?.branch) return failure('no_branch_configured', rest)
  const { id, location, type } = data
  const branch = String(data.branch)
  if (!Object.hasOwn(vimo.datas.branchs, branch)) return failure('invalid_branch_id')
  if (expected && type !== expected) return failure('wrong_type')
  return { result: 'success', branch, id, location, version: text.slice(text.lastIndexOf('/') + 1) }
}

const inhouse = {
  /** Asks the ordering server for the table that a scanned code stands for. */
  validateQR({ text, expected }: { text: string; expected?: string }, callback: (result: TableCheck) => void): void {
    void check(text, expected).then(callback)
  },
}
join(vimo.modules, { inhouse })

declare module '../../core/vimo' {
  interface Modules {
    inhouse: typeof inhouse
  }
}
declare module '../../core/records' {
  interface Cart {
    /** The table at which the customer sits. */
    inhouse_config?: TableConfig
    /** When its code was read, in milliseconds of the server's clock. */
    scannedAt?: number
  }
}
