import { changed } from '../../core/changed'
import { $ } from '../../core/dom'
import { decodeHtmlEntity } from '../../core/functions/strings'
import { escapeMarkup, textOf } from '../../core/markup'
import { vimo } from '../../core/vimo'
import { until } from '../../core/wait'
import type { RefillPackage } from '../loyalty/protocol'
import { coverDialog, type Sending, say } from './charging'
import type { WalletCard } from './modules/cards/protocol'
import { begin, end, endOf, type Trace, underWay } from './purchases'

/** How a purchase goes on, then how it ended: only the end has a `result`. */
export interface RefillAnswer {
  /** Processing id. */
  id?: string
  status?: string
  result?: string
  authCode?: string
  authcode?: string
  message?: string
  code?: string
  /** What the purchase failed on: "card". */
  field?: string
}

/** What the customer has chosen and typed. */
export interface RefillChoice {
  giftCard?: string
  pkg: string
  card: string
  cvv: string
}

/** One entry of a list of the dialog. */
interface Choice {
  value: string
  text: string
  isExpired?: boolean
}

/** Names of packages may hold markup, for which a list has no place. */
export const packageChoice = (value: string, { name, price }: RefillPackage): Choice => ({
  value,
  text: `${decodeHtmlEntity(name)} - ${price}$`,
})

export const cardChoice = (card: WalletCard, text: string): Choice => ({
  value: card.id,
  text,
  isExpired: isExpired(card),
})

const isExpired = ({ id }: WalletCard): boolean => !!vimo.datas.user?.cards?.[id]?.expired

/** One of these cards can pay. Who has none adds one first. */
export const canPay = (cards: WalletCard[]): boolean => !cards.every(isExpired)

interface Refill {
  /** Begins the ids of the dialog and of its form. */
  id: string
  send(chosen: RefillChoice, how: Sending<RefillAnswer>): Promise<RefillAnswer | undefined>
  /** Markup below the good news. */
  further?: string
  /** Nobody knows whether the purchase went through. */
  lost?(): void
}

/** What the customer does in the dialog of a refill. */
export function bindRefill(dialog: JQuery, refill: Refill): void {
  const form = dialog.find('form')
  const button = dialog.find<HTMLButtonElement>('.processRefill')
  const code = form.find('[name="balanceRefill.cvv"]')
  const isComplete = (): boolean =>
    /^\d{3,4}$/.test(String(code.val())) &&
    form
      .find('select')
      .get()
      .every((list) => !!(list as HTMLSelectElement).value)
  form.on('input change', () => void button.prop('disabled', !isComplete()))
  const former = underWay()
  if (former) void tellEnd(former).then(coverDialog(dialog, 'account.refill.underWay'))
  vimo.forms.onSubmit(form, {
    submit: (_, { balanceRefill }) => {
      if (isComplete()) void buy(dialog, refill, balanceRefill as RefillChoice)
    },
  })
}

async function buy(dialog: JQuery, refill: Refill, chosen: RefillChoice): Promise<void> {
  const { id, further, lost } = refill
  const place = dialog.find(`.${id}FormResult`)
  // Status messages find the dialog by this id.
  const tag = ({ id }: RefillAnswer): void => void (id && dialog.attr('data-id', id))
  dialog.removeAttr('data-id')
  const answer = await refill.send(chosen, {
    dialog,
    place,
    message: 'account.refill.processing',
    unknown: 'account.refill.unknown',
    isLast: ({ result }) => result !== undefined,
    onProgress: tag,
    onSend: begin,
  })
  end()
  // A security code counts for one purchase.
  vimo.forms.status.clear(dialog.find('[name="balanceRefill.cvv"]').val('').trigger('input'))
  if (!answer) return lost?.()
  tag(answer)
  const { field, result } = answer
  if (result === 'success') dialog.find(`.${id}FormFields, .processRefill`).hide()
  else if (field) vimo.forms.status.set(dialog.find(`[name="balanceRefill.${CSS.escape(field)}"]`), 'error')
  sayEnd(place, answer, further)
}

function sayEnd(place: JQuery, answer: RefillAnswer, further = ''): void {
  if (answer.result !== 'success') return refuse(place, answer)
  const number = escapeMarkup(answer.authcode ?? answer.authCode ?? '')
  say(
    place,
    'success',
    `<p>${textOf('account.refill.success')}</p>${textOf('account.refill.authorisation')} <b>${number}</b>.${further}`,
  )
  changed()
}

/** Tells how a purchase ends that was made before the page was loaded, or on another one: in the dialog, if one is open. */
function tellEnd(trace: Trace): Promise<void> {
  telling ??= endOf(trace).then((answer) => {
    telling = undefined
    const place = $('.balanceRefillFormResult, .prepaidRefillFormResult')
    if (answer === 'unknown') say(place, 'warning', textOf('account.refill.unknown'))
    else if (answer) sayEnd(place, answer)
  })
  return telling
}
let telling: Promise<void> | undefined

/** Says that a purchase is still under way, once it is known who is there. */
export const recall = (): void =>
  void until(
    () => vimo.datas.user?.id,
    { every: 200, limit: 30_000 },
    () => {
      const trace = underWay()
      if (!trace) return
      vimo.toastr('info', textOf('account.refill.underWay'))
      void tellEnd(trace)
    },
  )

function refuse(place: JQuery, { message, code }: RefillAnswer): void {
  const reason = code
    ? textOf(`account.prepaid.refill.modal.form.error.code.${code}`, escapeMarkup(code))
    : textOf('account.refill.failed')
  say(place, 'error', `${message ? escapeMarkup(message) : reason}.`)
}
