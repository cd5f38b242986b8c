import { type Amount, toCents, toNumber } from '../../core/rules/money'
import type { ParcelSize } from '../cart/protocol'
import { postalCode } from '../cart/rules/measures'
import type { Parcel, Rate, RateAnswer, Unit } from './protocol'

/** A name without blanks and signs, as texts are filed under it. */
export const lettersOf = (text = ''): string => text.replace(/[^a-z]/gi, '')

/** The parcel of one unit, or of the whole cart. What nobody has measured counts as 1. */
export function parcelOf(
  places: { from?: string; to?: string },
  unit: Unit = {},
  { size, weight }: { size?: ParcelSize; weight?: number } = {},
): Parcel {
  return {
    from: postalCode(places.from),
    height: unit.height || size?.height || 1,
    length: unit.depth || size?.depth || 1,
    to: postalCode(places.to),
    weight: unit.weight || weight || 1,
    width: unit.width || size?.width || 1,
  }
}

/** A rate as the customer reads it. */
export interface RateView extends Rate {
  expected: { days: number; date: Date }
}

/** The rates with their expected days, the cheapest first and none below the flat rate. Those given stay as they are. */
export function ratesView(rates: Rate[], flatRate: Amount | undefined, today: Date): RateView[] {
  return rates
    .map((rate) => {
      const days = Math.trunc(toNumber(rate.serviceStandard?.expectedTransitTime))
      const date = new Date(today)
      date.setDate(date.getDate() + days)
      return {
        ...rate,
        price: { ...rate.price, base: Math.max(toNumber(rate.price.base), toNumber(flatRate)) },
        service: { ...rate.service, name: lettersOf(rate.service.name) },
        expected: { days: days + 1, date },
      }
    })
    .sort((one, other) => one.price.base - other.price.base)
}

const measures = ['height', 'length', 'weight', 'width'] as const
/** The measures of a parcel as one text, which tells the answers for different parcels apart. */
export const measuresOf = (parcel: RateAnswer['parcel'] = {}): string =>
  measures.map((side) => toNumber(parcel[side])).join()

/** What several parcels cost together: only a service that takes each of them takes all. */
export function sumOf(answers: RateAnswer[]): RateAnswer & { rates: Rate[] } {
  const [first = {}, ...others] = answers
  const rates = (first.rates ?? []).flatMap((rate) => {
    const same = others.map(({ rates = [] }) => rates.find(({ service }) => service.name === rate.service.name))
    if (same.includes(undefined)) return []
    const all = [rate, ...(same as Rate[])]
    const expectedTransitTime = Math.max(...all.map((one) => toNumber(one.serviceStandard?.expectedTransitTime)))
    return {
      ...rate,
      price: { ...rate.price, base: toCents(all.reduce((sum, { price }) => sum + toNumber(price.base), 0)) },
      serviceStandard: { ...rate.serviceStandard, expectedTransitTime },
    }
  })
  const parcel = { ...first.parcel }
  for (const side of measures) parcel[side] = answers.reduce((sum, one) => sum + toNumber(one.parcel?.[side]), 0)
  return { ...first, bundle: true, parcel, rates }
}
