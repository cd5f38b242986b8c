import { writtenDay } from '../../../../core/rules/dueTime'
import { timeAt } from '../../../../core/time/clocks'
import { vimo } from '../../../../core/vimo'
import { judgeQuote, type QuoteVerdict } from './fcts'
import type { CateringQuote } from './protocol'

/** What the customer may do with the quotation in his cart, or with one that has what he has just typed. */
export function verdictNow(typed: Partial<CateringQuote> = {}): QuoteVerdict {
  const { branchs, cart } = vimo.datas
  const clock = timeAt(branchs[cart.branch ?? ''], vimo.Date.get())
  return judgeQuote({ ...cart, catering: { ...cart.catering, ...typed } }, writtenDay(clock))
}
