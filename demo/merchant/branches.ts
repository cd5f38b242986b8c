/*
 * Turns a short table of plans into the full branch records that the demo merchant starts with.
 * `openBranches` runs each plan through `recordOf`, which builds the settings of the four modes
 * with `schedule` and the delivery zones from the plan's rings. Opening hours are written as text
 * and become minutes since midnight on the way. `reach` is worked out from the same plans when the
 * module loads, and it matches the records because both sides get their ids from `branchId` and
 * `zoneId`.
 */
import type { BranchConfigs, BranchMode, DeliveryZone } from '../../www/_modules/branchs/protocol'
import type { BranchRecord } from '../../www/core/records'
import type { DayHours } from '../../www/core/rules/hours'
import type { Mode } from '../../www/core/vimo'
import { id } from './id'

/**
 * The id depends on the key alone, so renaming a plan's key changes the id of its branch and those
 * of its zones.
 */
export const branchId = (key: string): string => id('branch', key)

/** A ring around a branch, and what a delivery costs there. */
interface Ring {
  /**
   * Goes into `reach` only; `recordOf` leaves it out of the zone.
   */
  kilometres: number
  fees: string
  minimum: string
  /**
   * Without it, the zone gets '0' as its `minAmnt`.
   */
  freeFrom?: string
}

/** Hours by weekday from Sunday, "11:00-14:00 17:00-22:00" for two windows; nothing for a closed day. */
type Week = string[]
const every = (hours: string): Week => Array(7).fill(hours)

interface Plan {
  key: string
  name: string
  timezone: string
  phone: string
  address: BranchRecord['address']
  /**
   * Needs seven entries, since `schedule` looks days up by weekday number and would fail on a
   * missing one.
   */
  hours: Week
  /** Preparation time by mode; a mode without one isn't offered. */
  minutes: { [Name in Mode]?: number }
  /**
   * Nearest first. The position of a ring is part of its zone's id, so inserting or reordering
   * rings gives existing zones other ids.
   */
  rings: Ring[]
  taxes: Record<string, string>
  /**
   * Spread last over the finished record, one level deep: a `configs` in here would replace the
   * whole of the built one.
   */
  record?: Partial<BranchRecord>
  /**
   * Spread over the default point-of-sale settings, one level deep: `{ integrated: 'false' }`
   * changes that flag and keeps the rest.
   */
  pos?: BranchConfigs['pos']
  /**
   * Applies to every mode but Catering, which has 'none' in any case.
   */
  preOrderHours?: string
  /** The branch whose menu it uses; that of most without it. */
  menu?: string
}

const near: Ring = { kilometres: 3, fees: '2.99', minimum: '15.00', freeFrom: '45.00' }
const far: Ring = { kilometres: 8, fees: '5.49', minimum: '30.00', freeFrom: '90.00' }
/**
 * Plans that name this share one object, and so do their records until `openMerchant` copies
 * everything through JSON.
 */
const quebec = { GST: '80412 7733 RT0001', PST: '1226 018 844 TQ0001' }

/**
 * Keys must be unique, as a repeated one would overwrite the earlier branch in `openBranches` and
 * `reach`. 'plateau' has to stay: it is the default for `menu`, and the customers and the menu
 * refer to it by that key.
 */
const plans: Plan[] = [
  {
    key: 'plateau',
    name: 'Plateau',
    timezone: 'America/Toronto',
    phone: '5145550101',
    address: {
      stnumber: '4210',
      street: 'avenue du Mont-Royal Est',
      city: 'Montréal',
      state: 'QC',
      zipcode: 'H2H 1X1',
      country: 'CA',
      lat: 45.5337,
      lng: -73.5756,
    },
    hours: ['11:00-22:00', '11:00-22:00', '11:00-22:00', '11:00-22:00', '11:00-23:00', '11:00-00:00', '11:00-00:00'],
    minutes: { Delivery: 45, Carryout: 20, Inhouse: 15, Catering: 240 },
    rings: [near, far],
    taxes: quebec,
  },
  {
    key: 'saint-roch',
    name: 'Saint-Roch',
    timezone: 'America/Toronto',
    phone: '4185550102',
    address: {
      stnumber: '618',
      street: 'rue Saint-Joseph Est',
      city: 'Québec',
      state: 'QC',
      zipcode: 'G1K 3B9',
      country: 'CA',
      lat: 46.8146,
      lng: -71.2256,
    },
    hours: ['17:00-21:30', '', ...Array(5).fill('11:00-14:00 17:00-22:00')],
    minutes: { Delivery: 40, Carryout: 20, Inhouse: 15, Catering: 300 },
    rings: [near, { ...far, kilometres: 6 }],
    taxes: quebec,
    preOrderHours: '12',
  },
  {
    key: 'queen-west',
    name: 'Queen West (late night)',
    timezone: 'America/Toronto',
    phone: '4165550103',
    address: {
      stnumber: '887',
      street: 'Queen Street West',
      city: 'Toronto',
      state: 'ON',
      zipcode: 'M6J 1G5',
      country: 'CA',
      lat: 43.6454,
      lng: -79.4131,
    },
    // The night ends at three: a window of its own on the next day.
    hours: ['00:00-03:00 16:00-00:00', ...Array(6).fill('00:00-03:00 11:30-00:00')],
    minutes: { Delivery: 35, Carryout: 15, Inhouse: 15 },
    rings: [near, far],
    taxes: { HST: '80412 7733 RT0002' },
  },
  {
    key: 'kitsilano',
    name: 'Kitsilano',
    timezone: 'America/Vancouver',
    phone: '6045550104',
    address: {
      stnumber: '2105',
      street: 'West 4th Avenue',
      city: 'Vancouver',
      state: 'BC',
      zipcode: 'V6K 1N7',
      country: 'CA',
      lat: 49.2682,
      lng: -123.1548,
    },
    hours: every('11:30-22:00'),
    minutes: { Delivery: 45, Carryout: 25, Inhouse: 20, Catering: 240 },
    rings: [{ ...near, fees: '3.49' }, far],
    taxes: { GST: '80412 7733 RT0003', PST: 'PST-1092-4471' },
    // Somebody at the counter accepts each order.
    pos: { integrated: 'false' },
  },
  {
    key: 'byward',
    name: 'ByWard',
    timezone: 'America/Toronto',
    phone: '6135550105',
    address: {
      stnumber: '54',
      street: 'York Street',
      city: 'Ottawa',
      state: 'ON',
      zipcode: 'K1N 5T1',
      country: 'CA',
      lat: 45.4285,
      lng: -75.6932,
    },
    hours: every('11:00-22:00'),
    minutes: { Delivery: 45, Carryout: 20 },
    rings: [near],
    taxes: { HST: '80412 7733 RT0004' },
    // Its point of sale has been silent for two hours.
    record: { health: 'FAIL', lastActive: new Date(Date.now() - 2 * 3_600_000).toISOString() },
  },
  {
    key: 'inglewood',
    name: 'Inglewood',
    timezone: 'America/Edmonton',
    phone: '4035550106',
    address: {
      stnumber: '1219',
      street: '9 Avenue SE',
      city: 'Calgary',
      state: 'AB',
      zipcode: 'T2G 0S9',
      country: 'CA',
      lat: 51.0411,
      lng: -114.0298,
    },
    hours: every('11:00-22:00'),
    minutes: { Delivery: 45, Carryout: 20 },
    rings: [near],
    taxes: { GST: '80412 7733 RT0005' },
    // Opens soon.
    record: { online: false, setup: 'inProgress' },
  },
  {
    key: 'agricola',
    name: 'Agricola, the coffee counter',
    timezone: 'America/Halifax',
    phone: '9025550107',
    address: {
      stnumber: '2540',
      street: 'Agricola Street',
      city: 'Halifax',
      state: 'NS',
      zipcode: 'B3K 4C4',
      country: 'CA',
      lat: 44.6575,
      lng: -63.5972,
    },
    hours: every('07:00-17:00'),
    minutes: { Carryout: 10, Inhouse: 5 },
    rings: [near],
    taxes: { HST: '80412 7733 RT0006' },
    menu: 'agricola',
  },
]

/**
 * Minutes since midnight: "17:30" gives 17 * 60 + 30 = 1050. Midnight is 0 even where it ends a
 * window, so "16:00-00:00" becomes start 960 and end 0, with the end below the start.
 */
const minutesOf = (time: string): number => {
  const [hours = 0, minutes = 0] = time.split(':').map(Number)
  return hours * 60 + minutes
}
/**
 * "11:00-14:00 17:00-22:00" gives 660 to 840 and 1020 to 1320. The filter matters for a closed
 * day: splitting an empty text yields one empty piece, which would otherwise become a window
 * without an end.
 */
const windows = (hours: string): { start: number; end: number }[] =>
  hours
    .split(' ')
    .filter(Boolean)
    .map((window) => window.split('-').map(minutesOf) as [number, number])
    .map(([start, end]) => ({ start, end }))

/** Closed at Christmas, an early evening the day before, and a long one a week from now. */
function specialDates(now: Date): Record<string, string> {
  // The day is taken in UTC, as `toISOString` writes it.
  const party = new Date(now.getTime() + 7 * 86_400_000).toISOString().slice(0, 10)
  const dates: Record<string, string> = { [party]: '10:00-00:00' }
  // Two years, so that the next Christmas is there whatever the day of the start. These dates are
  // assigned after the long evening and win when it falls on one of them: a start on 18 December
  // leaves the 25th closed.
  for (const year of [now.getFullYear(), now.getFullYear() + 1])
    Object.assign(dates, { [`${year}-12-24`]: '11:00-17:00', [`${year}-12-25`]: '' })
  return dates
}

/**
 * Builds new day objects at each call, so the modes of a branch don't share their hours. A day
 * without windows is 'closed' with no rows.
 */
function schedule(week: Week, now: Date): DayHours[] {
  const days: DayHours[] = week.map((hours) => ({
    status: hours ? 'open' : 'closed',
    rows: windows(hours).map((window) => ({ enabled: '1', ...window })),
    special: {},
  }))
  // Files each special date under its own weekday: a 25 December that is a Wednesday goes to
  // `days[3]`. Noon in UTC read with `getUTCDay` keeps that weekday the same in whatever time zone
  // the machine runs. A closed date gets an explicit 'closed' entry instead of an empty list.
  for (const [date, hours] of Object.entries(specialDates(now)))
    days[new Date(`${date}T12:00Z`).getUTCDay()]!.special![date] = hours
      ? windows(hours).map(({ start, end }) => ({ status: 'open', time_open: start, time_close: end }))
      : [{ status: 'closed', time_open: 0, time_close: 0 }]
  return days
}

const modes: Mode[] = ['Delivery', 'Carryout', 'Inhouse', 'Catering']
/**
 * `recordOf` and `reach` must both number rings from 0 in plan order, or a zone found by distance
 * would have no counterpart in the record.
 */
const zoneId = (branch: string, ring: number): string => id('zone', `${branch} ${ring}`)

function recordOf(plan: Plan, now: Date): BranchRecord {
  // A mode that the plan doesn't offer still gets a complete entry, switched off and with a lead
  // time of 45. Catering ignores the plan's hours: it is closed on Sunday and runs from 08:00 to
  // 18:00 on the other six days.
  const mode = (name: Mode): BranchMode => ({
    enabled: plan.minutes[name] === undefined ? 'false' : 'true',
    leadtime: plan.minutes[name] ?? 45,
    hours: schedule(name === 'Catering' ? ['', ...Array(6).fill('08:00-18:00')] : plan.hours, now),
    preOrder: { delay: name === 'Catering' ? 'none' : (plan.preOrderHours ?? 'none') },
    availableAtOpen: { enabled: name === 'Carryout' ? '1' : '0' },
    asapOnly: { enabled: name === 'Inhouse' ? '1' : '0' },
    ...(name === 'Catering' && { paymentMode: 'deposit', defaultDeposit: '25' }),
  })
  const zone = (ring: Ring): DeliveryZone => ({
    fees: ring.fees,
    min_amount: ring.minimum,
    advanced: { free: { minAmnt: ring.freeFrom ?? '0' } },
  })
  // The order of the spreads counts: `plan.pos` and `plan.record` come after the defaults that
  // they replace, so a plan can turn `online` off or set another `health`.
  return {
    id: branchId(plan.key),
    name: plan.name,
    master: 'demo',
    timezone: plan.timezone,
    online: true,
    enabled: 1,
    health: 'OK',
    lastActive: now.toISOString(),
    setup: 'Completed',
    phone: plan.phone,
    address: { ...plan.address, phone: plan.phone },
    configs: {
      modes: Object.fromEntries(modes.map((name) => [name, mode(name)])),
      pos: {
        integrated: 'true',
        status: { override: { value: 'default' } },
        leadtime: { override: { value: 'default' } },
        stockunits: { enabled: '1', action: 'notify' },
        invoice: {
          options: {
            tip: 'true',
            creditcards: { enable: 'true' },
            cod: { cash: { enable: 'true' }, card: { enable: 'true' } },
            loyaltyCards: { enabled: '1' },
          },
        },
        centralmenu: {
          override: { prices: { enabled: '1' }, status: { enabled: '1' }, masterDisabled: { enabled: '0' } },
        },
        ...plan.pos,
      },
      zones: Object.fromEntries(plan.rings.map((ring, index) => [zoneId(plan.key, index), zone(ring)])),
      menu: { master: branchId(plan.menu ?? 'plateau') },
      display: { nutritionfacts: { enabled: '1' } },
      taxes: plan.taxes,
      logo: 'default',
      noOrderTimeout: '0',
      headOffice: { dataSync: { group: 'tisonnelle' } },
    },
    ...plan.record,
  }
}

/**
 * `now` sets the special dates and the default `lastActive`, so a caller that passes a fixed time
 * gets the same calendar each time.
 */
export function openBranches(now: Date): Record<string, BranchRecord> {
  return Object.fromEntries(plans.map((plan) => [branchId(plan.key), recordOf(plan, now)]))
}

/** Opens a branch at every hour of every day, so that a test doesn't depend on the time at which it runs. */
export function openAllDay(branch: BranchRecord): void {
  // Changes the branch in place, and only the hours: a mode that is switched off stays off. Each
  // day gets one row from 0 to 0. Keeping just `status` and `rows` drops the special dates, so
  // Christmas can't close the branch and the date passed to `schedule` has no effect.
  for (const mode of Object.values(branch.configs?.modes ?? {}))
    mode!.hours = schedule(every('00:00-00:00'), new Date(0)).map(({ status, rows }) => ({ status, rows }))
}

/** How far each delivery zone reaches, nearest first, by branch. The records don't say: it is the server's business. */
export const reach: Record<string, { zone: string; kilometres: number }[]> = Object.fromEntries(
  plans.map(({ key, rings }) => [
    branchId(key),
    rings.map(({ kilometres }, index) => ({ zone: zoneId(key, index), kilometres })),
  ]),
)
