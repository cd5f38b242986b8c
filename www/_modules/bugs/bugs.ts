import './template'
import '../../styles/bugs.scss'
import '../../styles/ownPages.scss'
import { $ } from '../../core/dom'
import { loadReports } from '../../core/functions/errorTracker'
import { asTyped } from '../../core/functions/strings'
import { join } from '../../core/late'
import { textOf } from '../../core/markup'
import { mask } from '../../core/mask'
import { screen } from '../../core/page/screen'
import type { MessageOf } from '../../core/protocol'
import { request } from '../../core/request'
import { routed } from '../../core/routed'
import { render, template } from '../../core/templates'
import { slideUp } from '../../core/ui/motion'
import { vimo } from '../../core/vimo'
import { cleanLine, cleanMessage, leastLength } from './fcts'
import type { BugReport } from './protocol'

/** Milliseconds that an answer may take. */
const patience = 20_000
/** Milliseconds for which the form rests after an answer: long enough to read the thanks, or to see that it failed. */
const rest = { success: 10_000, error: 3000 }

type Control = HTMLInputElement | HTMLTextAreaElement
const form = (): JQuery<HTMLFormElement> => $('#submitAnIssue')
const field = (name: string): JQuery<Control> => form().find<Control>(`[name="bugs.form.${name}"]`)
const typed = (name: string): string => String(field(name).val() ?? '')
const controls = (): JQuery<HTMLButtonElement> => form().find('input, select, textarea, .submitBtn')

/** The form whose report hasn't been thanked for yet. The page may have another one by now. */
let sent: HTMLElement | undefined
let waiting: ReturnType<typeof setTimeout> | undefined
let resting: ReturnType<typeof setTimeout> | undefined

/** The button opens once there is something to send. */
function check(): boolean {
  const { length } = cleanMessage(typed('message'))
  $('#bugsCharsCount').text(length)
  const isReady = length >= leastLength && ['name', 'email', 'category'].every((name) => cleanLine(typed(name)))
  form().find('.submitBtn').toggleClass('disabled', !isReady).prop('disabled', !isReady)
  return isReady
}

const show = screen({
  title: () => textOf('bugs.title'),
  markup() {
    const { name = '', email = '' } = vimo.datas.user ?? {}
    return render('bugs', () => template.bugs.show(), { name: asTyped(name), email })
  },
  bind() {
    form().on('input change', check)
    check()
    field(typed('name') ? 'message' : 'name')
      .get(0)
      ?.focus({ preventScroll: true })
    vimo.forms.onSubmit(form(), { submit: () => void (check() && send()) })
    return () => {
      clearTimeout(waiting)
      clearTimeout(resting)
    }
  },
})

async function send(): Promise<void> {
  const report = describe()
  const own = form()
  own.find('.bugsResponse').remove()
  controls().removeClass('alert-danger').prop('disabled', true)
  vimo.blockUI({ target: own })
  // The state of the client goes first, so that the server knows it when the customer's words come.
  await loadReports().catch(() => {})
  if (!own[0]?.isConnected) return
  const eventID = vimo._sendErrorTrackingInfos('BUG REPORT', null, { noScreenShot: true })
  sent = own[0]
  const fail = (): void => respond('error')
  if (!request('bugs/report', { form: { ...report, eventID } }, undefined, 'once')) return fail()
  waiting = setTimeout(fail, patience)
  vimo.log('D', 'bug sent to server')
}

function describe(): BugReport {
  const { branchs, cart, user } = vimo.datas
  return {
    language: vimo.cfg.language,
    category: cleanLine(typed('category')),
    branch: cart.branch ? structuredClone(branchs[cart.branch] ?? {}) : null,
    email: user?.email || cleanLine(typed('email')),
    name: user?.name || cleanLine(typed('name')),
    // Some tell of their card to the last digit.
    message: mask(cleanMessage(typed('message'))) as string,
    adBlockEnabled: vimo.vars.adBlockEnabled,
    hash: location.hash,
  }
}

/** Thanks the customer and clears the form, or gives it back to him as it was. */
function respond(result: 'success' | 'error'): void {
  const own = form()
  if (!own.length || own[0] !== sent) return
  clearTimeout(waiting)
  clearTimeout(resting)
  own.find('.bugsResponse').remove()
  vimo.unblockUI(own)
  const { response } = template.bugs
  vimo.layout.outContent(
    own,
    render(`bugs_${result}`, () => response[result]()),
    1,
  )
  const notice = own.find('.bugsResponse')
  notice[0]?.scrollIntoView({ block: 'nearest', behavior: 'smooth' })
  const isDone = result === 'success'
  if (isDone) sent = undefined
  for (const name of ['name', 'email', 'message']) {
    const element = field(name).toggleClass('alert-danger', !isDone)
    if (isDone) vimo.forms.status.clear(element.val(element[0]!.defaultValue))
  }
  check()
  controls().prop('disabled', true)
  resting = setTimeout(() => {
    controls().prop('disabled', false)
    check()
    if (isDone) void slideUp(notice, 500).then(() => notice.remove())
  }, rest[result])
}

const bugs = {
  routeEvent: routed<'bugs'>({
    report(_datas, message) {
      bugs.reportResponse(message)
    },
  }),
  show,
  reportResponse: ({ datas }: MessageOf<'bugs'>): void => respond(datas.result === 'success' ? 'success' : 'error'),
}

join(vimo.modules, { bugs })

declare module '../../core/vimo' {
  interface Modules {
    bugs: typeof bugs
  }
}
