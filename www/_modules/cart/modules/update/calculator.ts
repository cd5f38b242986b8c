/*
 * Opens a dialog that asks for delivery rates to a postal code. The code comes from the customer's
 * known address at once, from a chosen suggestion, or from what is typed when no map service is
 * there; closing the dialog stops the asking.
 */
import { mapsService, suggestPlaces } from '../../../../core/maps'
import { dialog } from '../../../../core/page/dialog'
import { addressOf } from '../../../../core/rules/delivery'
import { render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import type { AddressRecord } from '../../../account/protocol'
import { stopAsking } from '../../../shipping/shipping'

/**
 * An empty field, or a place without a postal code, asks for nothing.
 */
const askRates = (to: string | undefined): void => {
  if (to) vimo.modules.shipping.requestDeliveryFees({ carrier: 'canadapost', to })
}

/**
 * Missing parts leave no stray comma: number 12, Main St and Laval without state or country give
 * "12 Main St, Laval".
 */
const lineOf = ({ stnumber, street, city, state, country }: AddressRecord): string =>
  [[stnumber, street].filter(Boolean).join(' '), city, state, vimo.datas.countries?.[country ?? '']?.name]
    .filter(Boolean)
    .join(', ')

/** Asks where a parcel goes, and what the carrier takes for it. The customer's own address needs no typing. */
export const openCalculator = dialog({
  markup: () => render('noShippingAddrCalculateFields', () => template.shipping.noneToCalculate()),
  bind(element) {
    const field = element.find<HTMLInputElement>('[name="address.google_address"]')
    const address = addressOf(vimo.datas.cart, vimo.datas.user)
    if (address) {
      field.val(lineOf(address))
      askRates(address.zipcode)
    }
    let maps: Awaited<ReturnType<typeof mapsService>>
    field.closest('form').on('submit', (event) => {
      event.preventDefault()
      // Without suggestions the customer writes the postal code.
      if (!maps) askRates(String(field.val()))
    })
    void mapsService().then((service) => {
      maps = service
      // The dialog may have been closed while the service was loading; then its field is no longer
      // in the page.
      if (maps && field[0]?.isConnected) suggestPlaces(maps, field[0], ({ parts }) => askRates(parts.postal_code?.long))
    })
  },
  closed: stopAsking,
})
