import { firstSets, host, takeAhead } from './ahead'
import type { Taxes } from './config'
import { freeLine } from './firstScreen'
import { isDriven } from './phantom'
import { isFilled, isPhoneApp } from './state'
import { vimo } from './vimo'
import { pause } from './wait'

type Sets = { CA: Record<string, StateRecord>; US: Record<string, StateRecord> }

interface DataSet {
  file: string
  present: () => object | null | undefined
  keep: (content: never) => void
}

const sets: DataSet[] = [
  {
    file: 'locales.json',
    present: () => vimo.datas.locales,
    keep: (content: Record<string, LanguageRecord>) => (vimo.datas.locales = content),
  },
  {
    file: 'countries.json',
    present: () => vimo.datas.countries,
    keep: (content: Record<string, CountryRecord>) => (vimo.datas.countries = content),
  },
  {
    file: 'states_CA.json',
    present: () => vimo.datas.states.CA,
    keep: (content: Sets) => (vimo.datas.states.CA = content.CA),
  },
  {
    file: 'taxes.json',
    present: () => vimo.cfg.taxs,
    keep: (content: Taxes) => {
      vimo.cfg.taxs = content
      vimo.vars.taxs = content.CA?.QC ?? null
    },
  },
  {
    file: 'timezones.json',
    present: () => vimo.datas.timezones,
    keep: (content: TimeZoneRegion[]) => (vimo.datas.timezones = content),
  },
  {
    file: 'states_US.json',
    present: () => vimo.datas.states.US,
    keep: (content: Sets) => (vimo.datas.states.US = content.US),
  },
]

function folder(): string {
  const { cdn, env } = vimo.cfg
  if (isPhoneApp()) return './assets'
  return cdn.system && env !== 'dev' ? cdn.system : `${cdn.userContent}/assets`
}

/**
 * Loads the data sets that are not here yet, each again every second until it arrives, then calls back. Those that the first
 * screen shows nothing of come behind it, or as soon as somebody waits for them.
 */
function _loadAssets(loaded?: () => void): void {
  const { vars, system } = vimo
  system.phantom.call({ action: 'status', step: 'loading_assets' })
  if (vars.datasetsLoaded) return loaded?.()
  if (loaded || isDriven()) wantAll()
  void (all ??= loadAll()).then(() => {
    loaded?.()
    system.phantom.call({ action: 'status', step: 'assets_loaded' })
  })
}

let all: Promise<void> | undefined

async function loadAll(): Promise<void> {
  const { vars, datas } = vimo
  vars.pendingAssets = true
  datas.states ??= {}
  await Promise.all(sets.filter(({ file }) => !host.lateSets?.includes(file)).map(loadInTime))
  vars.pendingAssets = false
  if (host.lateSets?.length) await Promise.race([freeLine(), allWanted])
  await Promise.all(sets.map(loadInTime))
  vars.datasetsLoaded = true
  host.lateSets = []
}

/** Milliseconds for which a page waits for lists of places and the like. */
const listPatience = 5000

/**
 * No order is worked out without the taxes. A list that doesn't come holds up no page: it is asked for again, and the forms that
 * show it wait for it.
 */
const loadInTime = (set: DataSet): Promise<unknown> | undefined =>
  set.file === 'taxes.json' ? load(set) : Promise.race([load(set), pause(listPatience)])

let wantAll = (): void => {}
const allWanted = new Promise<void>((resolve) => {
  wantAll = resolve
})

/** Tells whether the data sets are here: all, or those of a first screen. If they aren't, they come at once. */
export function hasDatasets(screen?: keyof typeof firstSets): boolean {
  const isMissing = host.lateSets?.some((file) => !screen || firstSets[screen].includes(file))
  if (isMissing) wantAll()
  return !isMissing
}

const loads = new Map<DataSet, Promise<void>>()

/** Waits for a data set; everybody who asks shares one load. */
function load(set: DataSet): Promise<void> | undefined {
  if (!loads.has(set) && !isFilled(set.present())) loads.set(set, request(set))
  return loads.get(set)
}

/** Milliseconds that a data set has to arrive at the first try; each further one has twice the time, up to a minute. */
const patience = 10_000

async function request(set: DataSet, limit = patience): Promise<void> {
  const address = `${folder()}/datasets/${set.file}`
  const ahead = takeAhead(address)
  const file = ahead && (await ahead)
  if (file) return set.keep(file as never)
  const abort = new AbortController()
  const timer = setTimeout(() => abort.abort(), limit)
  try {
    const response = await fetch(address, { signal: abort.signal })
    if (!response.ok) throw new Error(response.statusText)
    set.keep((await response.json()) as never)
    clearTimeout(timer)
  } catch {
    clearTimeout(timer)
    if (set.file === 'countries.json') vimo.log('C', 'Error occured while loading countries.json')
    await pause(1000)
    await request(set, Math.min(limit * 2, 60_000))
  }
}

interface LanguageRecord {
  name: string
  enabled: boolean
  masks: { money: { dec: string; thsep: string; signpos: number } }
}
export interface CountryRecord {
  iso: string
  nom: string
  name: string
  enabled: string
  actif: string
  zipcode?: {
    mask?: string
    mask_name?: string
    maxlength?: number | string
    minlength?: number | string
    regex?: string
    placeholder?: string
  }
  phone?: { mask?: string; regex?: string }
  phonemask?: string
}
interface StateRecord {
  iso: string
  state: string
  /** Its name by language, where languages differ. */
  locales?: Record<string, string>
  areas?: unknown
}
interface TimeZoneRegion {
  name: string
  values: string[]
}

vimo._loadAssets = _loadAssets

declare module './vimo' {
  interface Root {
    _loadAssets: typeof _loadAssets
  }
  interface Vars {
    pendingAssets?: boolean
    datasetsLoaded?: boolean
    /** The taxes of Québec. */
    taxs: Taxes[string][string] | null
  }
  interface Datas {
    locales?: Record<string, LanguageRecord>
    countries?: Record<string, CountryRecord>
    states: { CA?: Record<string, StateRecord>; US?: Record<string, StateRecord> }
    timezones?: TimeZoneRegion[]
  }
}
