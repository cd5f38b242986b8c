import type { BranchRecord } from '../../core/records'

/** What decides where a customer goes on from the start screen. */
export interface Choices {
  branch?: string | null
  mode?: string | null
  duetime?: string | number | null
  /** The delivery zone that the customer's address lies in. */
  zone?: string | null
  isGuest?: boolean
  /** There is a customer record. */
  isKnown?: boolean
  isShop?: boolean
  isKiosk?: boolean
}
/** The menu, a page that asks for what is missing, or the start screen itself. */
export type Destination = 'menu' | 'selectMode' | 'selectAddress' | 'start'

const modes = ['Delivery', 'Carryout', 'Inhouse', 'Catering']

/** Where a customer belongs who comes to the start screen. The order of the questions matters. */
export function destinationOf({ branch, mode, duetime, zone, ...customer }: Choices): Destination {
  if (branch && !mode) return 'selectMode'
  if (customer.isGuest) return branch && duetime ? 'menu' : 'selectAddress'
  if (!customer.isKnown) return 'start'
  if (!duetime) return 'selectAddress'
  const isOffered = modes.includes(mode ?? '')
  if (!isOffered && customer.isKiosk) return 'selectMode'
  const isServed = mode === 'Delivery' ? zone || customer.isShop : isOffered
  return branch && isServed ? 'menu' : 'selectAddress'
}

/** A known customer who has chosen everything else gets his order as soon as possible. */
export const lacksOnlyDueTime = ({ branch, mode, duetime, zone, isGuest, isKnown }: Choices): boolean =>
  Boolean(!isGuest && isKnown && branch && zone && mode && !duetime)

export interface Country {
  iso: string
  name: string
  /** A state whose name depends on the language has the path of its names too. */
  states: { iso: string; name: string; lang?: string; cities: string[] }[]
}

/** Where the branches are, as the lists of the search offer it. */
export function placesOf(
  branchs: (BranchRecord | null)[],
  countries: Record<string, { nom: string } | undefined> = {},
  states: Record<string, Record<string, { state: string; locales?: object } | undefined> | undefined> = {},
): Country[] {
  const places: Country[] = []
  for (const branch of branchs) {
    const { country: code = '', state: iso = '', city } = branch?.address ?? {}
    const record = countries[code]
    if (branch?.stealth || !record || !iso || !city) continue
    let country = places.find((one) => one.iso === code)
    if (!country) places.push((country = { iso: code, name: record.nom, states: [] }))
    let state = country.states.find((one) => one.iso === iso)
    if (!state) {
      const known = states[code]?.[iso]
      state = { iso, name: known?.state ?? iso, cities: [] }
      if (known?.locales) state.lang = `vimo.datas.states.${code}.${iso}.locales.%LANG%`
      country.states.push(state)
    }
    if (!state.cities.includes(city)) state.cities = [...state.cities, city].sort()
  }
  return places
}

/** The branches of a city. */
export const branchsIn = (branchs: BranchRecord[], state?: string, city?: string): BranchRecord[] =>
  branchs.filter(({ stealth, address }) => !stealth && city && address?.city === city && address.state === state)
