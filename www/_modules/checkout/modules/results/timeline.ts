import { $ } from '../../../../core/dom'
import { render, template } from '../../../../core/templates'
import { dayjs } from '../../../../core/time/dates'
import { vimo } from '../../../../core/vimo'
import { afterFrame } from '../../../../core/wait'
import { choicesOf } from '../../choices'
import type { OrderRecord } from '../../protocol'
import { numberOf, paymentCards, type Step } from './fcts'
import './template'

/** Where the way of the order is drawn, and what the checkout has to say of an order. */
export const place = (): JQuery => $('#orderProcessingStatus')
/** The card of a step, by its name. */
export const card = (name: string): JQuery => place().find(`.panel.${name}`)
export const show = (element: JQuery, isShown = true): JQuery => element.toggleClass('hidden', !isShown)

/** The time to show on the steps that are being drawn, when they were reached earlier. */
let reached: string | undefined
export function at(date: string, draw: () => void): void {
  reached = date || undefined
  try {
    draw()
  } finally {
    reached = undefined
  }
}

const clock = (): string => dayjs(reached ?? vimo.Date.get()).format(vimo.modules.checkout._dateFormat)

export const stamp = (element: JQuery): JQuery => element.text(clock())

/** Shows a card with its text and the time. */
export function open(name: string): JQuery {
  const found = show(card(name))
  found.children('.panel-body').show()
  stamp(found.find('> .panel-heading time'))
  return found
}

const styles = 'panel-default panel-info panel-success panel-danger panel-warning'
export const restyle = (found: JQuery, style: string): JQuery => found.removeClass(styles).addClass(`panel-${style}`)

export function drawStep({ opens, isActive, shows = [], hides = [] }: Step): void {
  for (const name of hides) show(card(name), false)
  for (const name of shows) stamp(show(card(name)).find('> .panel-heading time'))
  if (!opens) return
  const opened = open(opens)
  if (isActive) restyle(opened, 'info')
  scrollTo(opened)
}

export const scrollTo = (found: JQuery, speed = 300): void => {
  if (!reached) vimo.scrollTo(found, speed, { ifNotVisible: true })
}

/** Draws the way of an order with what is still to come. */
export function drawTimeline(order: OrderRecord): void {
  const { cfg, datas, modules } = vimo
  const branch = datas.branchs[order.branchid]
  const view = {
    site: cfg.site,
    phone: branch && modules.branchs.functions.branchPhone(branch),
    user: datas.user,
    branch,
    isIntegrated: isIntegrated(order),
    order,
    id: numberOf(order.id)[0],
    choices: choicesOf(order, branch),
  }
  vimo.layout.outContent(
    place(),
    render('checkout_results_submit_success', () => template.checkout.results.submit.success(), view),
  )
  $('.checkoutProgressSteps').hide()
  at(order.orderdate, () => open('orderSaved'))
  for (const name of [...paymentCards(order.payment_media), 'sendingOrderToPOS', 'orderConfirmation']) show(card(name))
  fitLine()
}

/** The customer pays otherwise than he first wanted. */
export function payWith(former: string, medium: string): void {
  const pending = (name: string): JQuery => card(name).filter('.panel-default')
  for (const name of paymentCards(former)) show(pending(name), false)
  for (const name of paymentCards(medium)) show(pending(name))
}

/** Another try to pay may have another tip. */
export function renewChoices(order: OrderRecord): void {
  const choices = choicesOf(order, vimo.datas.branchs[order.branchid])
  const markup = render('orderChoices', () => template.cart.choices(), choices)
  vimo.layout.outContent(place().find('.orderChoices'), markup, 'replaceWith')
}

export function isIntegrated({ branchid }: OrderRecord): boolean {
  const integrated = vimo.datas.branchs[branchid]?.configs?.pos?.integrated
  return integrated !== undefined && String(integrated) !== 'false'
}

/** The line ends at the icon of the last card. */
export function fitLine(): void {
  afterFrame(() => {
    const timeline = $('#timeline')
    const icon = timeline.find('> .panel:not(.hidden) > .icon').last()[0]?.getBoundingClientRect()
    const frame = timeline[0]?.getBoundingClientRect()
    if (icon && frame) timeline.find('> .line').css('bottom', frame.bottom - icon.top - icon.height / 2)
  })
}

/** Writes the number that the customer is to remember, its end in bold. */
export function writeNumber(element: JQuery, id: string, invoice?: string): void {
  const [start, end] = numberOf(id, invoice)
  element.empty().append(document.createTextNode(start), $('<b>').text(end))
}

/** What a provider or a machine has said: plain text, whatever it holds. */
export const writeDetails = (element: JQuery, text: string | undefined): JQuery =>
  show(element, Boolean(text)).text(text ?? '')
