import { $, type Target } from '../../../../core/dom'
import { textOf } from '../../../../core/markup'
import { vimo } from '../../../../core/vimo'
import { calendar } from '../../../promos/calendar'
import type { PromoRecord } from '../../../promos/protocol'
import { isSameCode } from '../../../promos/rules/apply'
import { isOnOffer } from '../../../promos/rules/availability'

/** Where a code is typed. */
interface Box {
  e?: Target
}
const boxOf = ({ e }: Box): JQuery => $((e ?? '.promoCode_wrapper .validatePromoCodeWrapper') as JQuery)

/** Renders what the button says, which another state of the box may have replaced. */
const renderButton = (box: JQuery): void => {
  const button = box.find('button')
  if (button.length) vimo.functions.language.parseLocales(button)
}

/** The first promotion, by rank, that the code opens. One that runs goes before those of former years with the same code. */
function promoWith(code: string): PromoRecord | undefined {
  const promos = Object.values(vimo.modules.promos._datas.promos[vimo.cfg.site.id] ?? {})
  const opened = promos
    .sort((one, other) => one.indexer - other.indexer)
    .filter(({ data }) => {
      const { enabled, codes = [] } = data?.restrictions?.promo_code ?? {}
      return enabled === 'true' && codes.some((one) => one.enabled === 'true' && isSameCode(one.value, code))
    })
  return opened.find((promo) => isOnOffer(promo, vimo.datas.cart, calendar)) ?? opened[0]
}

export const code_promo = {
  /** Takes the code that the customer has typed, or says that no promotion knows it. */
  validate({ code, e }: Box & { code: string }): boolean {
    const box = boxOf({ e })
    const typed = code.trim()
    const promo = typed ? promoWith(typed) : undefined
    code_promo.resetField({ e })
    if (!promo) {
      refuse(box)
      return false
    }
    box.find('input').val('')
    const { cart } = vimo.datas
    cart.code_promo = { ...cart.code_promo, [promo.id]: { code: typed, promo: promo.id, validated: 'true' } }
    // The page of the cart lists it.
    vimo.modules.cart.update()
    renderButton(box)
    return true
  },

  /** Takes the refusal away as soon as the customer types again. */
  resetField({ e }: Box = {}): void {
    const box = boxOf({ e }).filter('.has-error')
    if (!box.length) return
    box.removeClass('has-error').find('.codeIsInvalid').remove()
    box.find('.errorMessage').empty()
    vimo.forms.status.clear(box.find('input'))
    renderButton(box)
  },
}

function refuse(box: JQuery): void {
  const text = textOf('cart.promoCode.invalid')
  const slot = box.find('.errorMessage')
  if (slot.length) vimo.layout.outContent(slot, text)
  else vimo.layout.outContent(box, `<div class="codeIsInvalid message-danger" role="alert">${text}</div>`, 'p')
  vimo.forms.status.set(box.find('input'), 'error')
  box.addClass('has-error')
}
