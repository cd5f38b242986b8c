import { toFixed, toNumber } from '../../../../core/rules/money'
import { vimo } from '../../../../core/vimo'

const attribute = 'vimo-lang-price'

/** Shows an amount as money in each of the places, in the element that holds the figure there. */
export function showAmount(places: JQuery, amount: unknown, sign = ''): void {
  const figure = toFixed(toNumber(amount), 2)
  const text = vimo.functions.financial.parseSymbol(figure)
  for (const place of places.toArray()) {
    let holder = place.querySelector(`[${attribute}]`)
    if (!holder && !sign && place.hasAttribute(attribute)) holder = place
    if (!holder) {
      holder = document.createElement('span')
      place.removeAttribute(attribute)
      place.replaceChildren(sign, holder)
    }
    if (holder.getAttribute(attribute) !== figure) holder.setAttribute(attribute, figure)
    if (holder.textContent !== text) holder.textContent = text
  }
}
