import { onPageClick } from '../../../../core/clicks'
import { $ } from '../../../../core/dom'
import { icon } from '../../../../core/markup'
import { render } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import { cart } from '../../cart'
import { names, within } from '../../names'
import { personName } from '../../rowTemplate'
import { productsIn } from '../../rules/chosenParts'
import { inPage, onClick } from './page'
import { cmmr } from './people'
import { bindQuantities, lineOf } from './quantities'

const rowOf = (element: Element): number => Number(element.closest(`[${names.customer}]`)?.getAttribute(names.customer))

/** Binds the controls of the lines. Those that are bound already stay as they are. */
export function bindLines(): void {
  cart.main.bindParts.cmmr()
  bindQuantities()
}

/** Binds the controls of the page that has just been drawn. */
export function bindEvents(): void {
  bindLines()
  cart.main.bindParts.infos()
  onClick(inPage('.emptyCartButton'), () => cart.empty())
  onClick(inPage('.newPerson'), () => cart.customers.add())
  onClick(inPage('.changeBranch'), () => {
    const { branchs } = vimo.modules
    if (vimo.datas.cart.branch) branchs.changeTime()
    else cart.getPosition(() => branchs.changeBranch())
  })
  cart.main.bindParts.promoCodeBtn()
  onClick(inPage('.promoCodeRemoveFromCart'), (link) => {
    const id = link.closest<HTMLElement>('[data-promo-id]')?.dataset.promoId
    const { code_promo, _codes } = vimo.datas.cart
    // A code that stays accepted would bring the promotion back at the next refresh.
    for (const codes of [code_promo, _codes]) delete codes?.[id ?? '']
    inPage('.validatePromoCode .btn')[0]?.focus({ preventScroll: true })
    cart.update()
  })
}

/** A tap on a reason that blocks the order leads to the line behind it; from other pages, its link leads to the cart. */
onPageClick('.toCause', ({ dataset: { crow, product } }, event) => {
  // It may be deep inside what was chosen there.
  const isNamed = (_: number, row: HTMLElement): boolean => productsIn([lineOf(row)]).includes(product!)
  const line = product && inPage(within('item')).filter(isNamed)
  const place = line || inPage(`[${names.customer}="${crow}"]`)
  if (!place.length) return
  event.preventDefault()
  const owner = String(rowOf(place[0]!))
  // On a small screen only one of those who order together shows.
  const chosen = $('#viewClientCart select')
  if (place.is(':hidden')) chosen.val(owner).trigger('change')
  vimo.scrollTo(place.first(), 400, { offset: -1.5 * ($('#mainNav').outerHeight() ?? 0) })
  place.first().find('input, button').filter(':visible').get(0)?.focus({ preventScroll: true })
})
onPageClick('.removeTip', () => {
  vimo.datas.cart.tip = 0
  cart.update()
})
// The products that are chosen next go to the person of this button, who has none yet.
onPageClick('.chooseFor', (link) => {
  vimo.datas.cart.currentClient = rowOf(link)
  vimo.modules.products.bindClientSelection(true)
})

export const bindParts = {
  cmmr,

  /** Lets the customer enter a code in the boxes. */
  promoCodeBtn({ e = $('.validatePromoCodeWrapper') }: { e?: JQuery } = {}): void {
    const { code_promo } = cart
    const send = (button: Element): void => {
      const field = $(button).closest('.input-group').find('.form-control')
      const code = String(field.val() ?? '')
      // The second tap of two finds the field empty: its code was taken.
      if (code.trim()) code_promo.validate({ e, code })
      else field.trigger('focus')
    }
    onClick(e.find('.validatePromoCode'), send)
    e.find('input')
      .off('keydown.cart input.cart')
      .on('keydown.cart input.cart', ({ key, currentTarget }) => {
        if (key === 'Enter') send(currentTarget)
        else code_promo.resetField({ e })
      })
  },

  /** What there is to know, and the names of those who order together. */
  infos(): void {
    onClick(inPage('.viewCustomerFacts'), (button) => cart.nutrition.customerModal(rowOf(button)))
    inPage('.aboutPromoCodes')
      .popover({
        html: true,
        sanitize: false,
        placement: 'bottom',
        title: () => `${icon('info-circle')} ${$('#aboutPromoCodes_title').html()}`,
        content: () => $('#aboutPromoCodes_content').html(),
      })
      .on('inserted.bs.popover', () => vimo.functions.language.parseLocales('.popover'))
    inPage(`${within('customerPanel')} [name="customername"]`)
      .off('input.cart')
      .on('input.cart', ({ currentTarget: field }) => {
        const { products } = vimo.modules
        const crow = rowOf(field)
        const customer = vimo.datas.cart.customers[crow]
        if (!customer) return
        customer.name = String($(field).val())
        const label = render('cartPerson', () => personName, { cname: customer.name, nb: crow + 1 })
        vimo.layout.outContent(inPage(`[data-ccrow="${crow}"] a > span`), label)
        cart.side.addCustomerToSide(crow)
        products.bindClientSelection(true)
        cart.save()
      })
  },
}
