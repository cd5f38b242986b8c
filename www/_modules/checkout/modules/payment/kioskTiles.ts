/*
 * Builds the payment tiles from what the model allows, or a single one where there is a terminal,
 * puts them into the form's card area and hands the last to the loyalty card module as the
 * selected one.
 */
import { icon, textOf } from '../../../../core/markup'
import { toggle } from '../../../../core/ui/visible'
import { vimo } from '../../../../core/vimo'
import { hasTerminal } from '../../kioskHost'
import type { PaymentModel } from '../../rules/payment'

const tile = (way: string, symbol: string, label: string): string =>
  `<button type="button" class="btn btn-default cardElement" data-id="${way}" data-type="${way}">${icon(symbol)} <span>${label}</span></button>`
const atTill = (way: string): string => textOf(`checkout.cc.select.${way}takeoutlabel`)

/** The ways to pay of somebody at a kiosk who has no account: a tap on a tile chooses one. */
export function showKioskTiles(form: JQuery, { payments_cod_card, payments_cod_cash }: PaymentModel): void {
  const methods = form.find<HTMLSelectElement>('[name="checkout.cc.select"]')
  const tiles = [
    ...(payments_cod_cash ? [tile('cash', 'money', atTill('cash'))] : []),
    ...(payments_cod_card ? [tile('card', 'credit-card', atTill('card'))] : []),
  ]
  if (hasTerminal()) {
    // Emptied in place, the list loses cash and card even where the model allows both.
    tiles.splice(0, tiles.length, tile('TPV', 'credit-card', textOf('checkout.cc.select.TPV')))
    // As the only option, TPV is also the select's value at once.
    methods.html('<option value="TPV">TPV</option>')
  }
  const area = form.find('.anonymousPaymentsModesWrapper .userCards')
  vimo.layout.outContent(area, tiles.join(''))
  toggle(area, true)
  // Looked up only after the tiles are in the area; with cash and card it is card.
  vimo.modules.checkout.manageLoyaltyCards.selected(area.find('.cardElement').last())
}
