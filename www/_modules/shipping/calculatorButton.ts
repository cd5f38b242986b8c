import { icon, textOf } from '../../core/markup'

/** Leads a shop's customer to what a carrier takes for his parcel. */
export const calculatorButton = (cls: string): string =>
  `<button type="button" class="btn ${cls} deliveryCalculator">${icon('refresh')} ${textOf('shipping.recalculate')}</button>`
