import { render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import { loyaltyCards } from '../../view'
import { methodField, payForm } from './form'
import './template'

/** An entry of the list of ways to pay. */
export const loyaltyEntry = (card: object): string =>
  render('loyaltyOption', () => template.checkout.panels.paymentsForm.loyaltyOption(), card)

/** A card may be refilled, or charged, while the customer chooses. */
export function followBalances(): void {
  const methods = methodField(payForm())
  const chosen = methods.val()
  for (const card of loyaltyCards()) {
    const entry = methods.find('option').filter((_, { value }) => value === `loyalty:${card.id}`)
    if (!entry.length || entry.attr('data-amount') === card.amount) continue
    vimo.layout.outContent(entry, loyaltyEntry(card), 'replaceWith')
    methods.val(chosen ?? '')
  }
}
