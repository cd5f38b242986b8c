import type { Parcel, RateAnswer } from '../../www/_modules/shipping/protocol'
import type { Answers } from '../link'

/** The services of the carrier: dollars for the way, and for each kilogram. */
const services = [
  { name: 'Priority', base: 24, perKilo: 3.2, days: 1 },
  { name: 'Regular Parcel', base: 9.5, perKilo: 1.4, days: 5 },
  { name: 'Expedited', base: 11, perKilo: 1.6, days: 2, mostKilos: 20 },
]

/** The carrier takes nothing that is higher, wider or longer than this. */
const longest = 100

function rates({ height, length, weight, width }: Parcel): RateAnswer['rates'] {
  if (Math.max(height, length, width) > longest) return []
  return services
    .filter(({ mostKilos = 30 }) => weight <= mostKilos)
    .map(({ name, base, perKilo, days }) => ({
      price: { base: Math.round((base + perKilo * weight) * 100) / 100 },
      service: { name },
      serviceStandard: { expectedTransitTime: days },
    }))
}

export const shippingAnswers: Answers = {
  'shipping/calculatePrice'({ bundle, carrier, parcel }, { tell }) {
    tell('shipping/calculatePrice', { bundle, carrier, parcel, rates: rates(parcel), to: parcel.to })
    return undefined
  },
}
