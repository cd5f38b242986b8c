import { amountDue, isPayingAgain, payForm } from './form'

// The button by which the customer pays names the amount, and a tap on it agrees to that one.

let shown: { total: number; isRetry: boolean } | undefined
export const shownTotal = (): number | undefined => shown?.total

/** Milliseconds for which a new amount has to show before a tap on the button agrees to it. */
const glance = 600
let glancing: ReturnType<typeof setTimeout> | undefined

/** The amount on the button may be another one now. */
export function noteTotal(): void {
  const former = shown
  shown = { total: amountDue(), isRetry: isPayingAgain() }
  if (!former || former.total === shown.total || former.isRetry !== shown.isRetry) return
  const button = payForm().find('.submitBtn').addClass('hasNewTotal')
  clearTimeout(glancing)
  glancing = setTimeout(() => button.removeClass('hasNewTotal'), glance)
}
