import { $ } from '../dom'
import { join, type Late } from '../late'
import { dialog } from '../page/dialog'
import { isFilled } from '../state'
import { render, template } from '../templates'
import { dateAndTime } from '../time/dates'
import { vimo } from '../vimo'
import { slideUp } from './motion'

type LocalText = string | Record<string, string>

/** A notice that the ordering server sends to every client. */
interface SystemMessage {
  /** Shown from then on; without it at all times. */
  showDate?: string | number
  /** Start and end as the dialog tells them; the end also closes the window that `showDate` opens. */
  date_from?: string | number
  date_to?: string | number
  conditions?: { values?: { variable?: string; mustContain?: string }[]; mustMatch?: string }
  icon?: string
  color?: string
  dismissable?: boolean
  info?: LocalText
  message?: LocalText
}

const recheck = 120_000

/** What the conditions of a message can test. Nothing else of the client's state is open to them. */
const conditionValues: Record<string, () => unknown> = {
  'cfg.language': () => vimo.cfg.language,
  'cfg.version': () => vimo.cfg.version,
  'cfg.mobile': () => vimo.cfg.mobile,
  'cfg.app.type': () => vimo.cfg.app?.type,
  'cfg.site.id': () => vimo.cfg.site.id,
  'cfg.site.type': () => vimo.cfg.site.type,
  'cfg.site.mode': () => vimo.cfg.site.mode,
  'cfg.site.theme': () => vimo.cfg.site.theme,
  'datas.cart.branch': () => vimo.datas.cart.branch,
  'datas.cart.mode': () => vimo.datas.cart.mode,
  'datas.user.type': () => vimo.datas.user?.type,
  'datas.user.language': () => vimo.datas.user?.language,
  'vars.device.platform': () => (vimo.vars.device ? vimo.vars.device.platform : ''),
  'vars.userAgent.os.name': () => vimo.vars.userAgent?.os.name,
  'vars.userAgent.browser.name': () => vimo.vars.userAgent?.browser.name,
}

function matches(variable: string, pattern: string): boolean {
  const name = variable.replace(/^vimo\./, '')
  const value = Object.hasOwn(conditionValues, name) ? conditionValues[name]!() : undefined
  if (value === undefined || value === null || value === '') return false
  try {
    return new RegExp(pattern).test(String(value))
  } catch {
    return false
  }
}

/** Tells whether a message is to be seen now by this customer. */
export function applies({ showDate, date_to, conditions }: SystemMessage, now: number): boolean {
  const from = showDate ? new Date(showDate).getTime() : Number.NaN
  if (!Number.isNaN(from) && !(from <= now && now < new Date(date_to ?? Number.NaN).getTime())) return false
  if (!conditions?.values?.length) return true
  const counted = conditions.values.filter(({ variable, mustContain }) => variable && mustContain)
  const met = counted.filter(({ variable, mustContain }) => matches(variable!, mustContain!))
  return conditions.mustMatch === 'all' ? met.length === counted.length : met.length > 0
}

const dialogId = (id: string): string => `systemMessage_${id}`
const dialogOf = (id: string): JQuery => $(document.getElementById(dialogId(id)) as HTMLElement)
const banners = (): JQuery => $('#systemMessages .dynamicSystemMessages .message[data-id]')
const bannerOf = (id: string): JQuery => banners().filter((_, { dataset }) => dataset.id === id)
const moment = (value: string | number | undefined): string | false => (value ? dateAndTime(value) : false)

const dialogBody = (): string => /* html */ `
{{#start}}<p><b>Start: </b>{{start}}</p>{{/start}}
{{#end}}<p><b>End: </b>{{end}}</p>{{/end}}
<div class="well"><span vimo-lang="vimo.datas.messages.{{id}}.message"></span></div>`

const banner = (): string => /* html */ `
<div class="message message-{{color}} message-clickable" data-id="{{id}}">
  {{#dismissable}}<button type="button" class="close"><span aria-hidden="true">&times;</span><span class="sr-only" vimo-lang="system.close"></span></button>{{/dismissable}}
  <i class="fa fa-{{icon}}" aria-hidden="true"></i> <span vimo-lang="vimo.datas.messages.{{id}}.info"></span>
  <button type="button" class="btn btn-link" vimo-lang="system.messages.maintenance.more"></button>
</div>`

function remove(id: string): void {
  dialogOf(id).modal('hide')
  bannerOf(id).remove()
}

/** What the templates say of a message. Its texts follow the language. */
function viewOf(id: string): object {
  const { color, dismissable, icon, date_from, date_to } = vimo.datas.messages[id]!
  return { id, color, dismissable, icon, start: moment(date_from), end: moment(date_to) }
}

/** Tells all of a message. */
const open = dialog({
  stays: true,
  markup(id: string) {
    const title = '<i class="fa fa-{{icon}}" aria-hidden="true"></i> System message'
    const options = { cls: 'systemMessageModal', id: dialogId('{{id}}'), title, body: dialogBody() }
    return render('systemMessage_dialog', () => template.modal(options), viewOf(id))
  },
})

function show(id: string): void {
  // Somebody may be reading what it said before.
  const body = dialogOf(id).find('.modal-body')
  if (body.length) vimo.layout.outContent(body, render('systemMessage_body', dialogBody, viewOf(id)))
  bannerOf(id).remove()
  vimo.layout.outContent(
    '#systemMessages .dynamicSystemMessages',
    render('systemMessage_banner', banner, viewOf(id)).trim(),
    1,
  )
  const made = bannerOf(id).on('click', () => open(id))
  made.find('.close').on('click', (event) => {
    event.stopPropagation()
    slideUp(made)
  })
}

const messages = {
  checkTimer: undefined as ReturnType<typeof setTimeout> | undefined,

  /**
   * Shows, refreshes and removes the banners and dialogs of the server's messages, again every two minutes while there
   * are any. With `force` those already shown are built anew, dismissed ones too.
   */
  process(force = false): boolean {
    clearTimeout(messages.checkTimer)
    const known = vimo.datas.messages ?? {}
    if (!isFilled(known)) {
      open.close()
      $('#systemMessages .dynamicSystemMessages').empty()
      return false
    }
    // The server takes a message back by leaving it out.
    for (const { dataset } of banners().get()) if (!known[dataset.id!]) remove(dataset.id!)
    const now = vimo.Date.get().getTime()
    for (const [id, message] of Object.entries(known))
      try {
        if (!applies(message, now)) remove(id)
        else if (force || !bannerOf(id).length) show(id)
      } catch (error) {
        // A message that can't be read leaves the others alone, and the start of the page.
        vimo.log('E', `System message ${id}: ${(error as Error).message}`)
      }
    messages.checkTimer = setTimeout(messages.process, recheck)
    return true
  },
}

join(vimo.layout, { messages })

declare module '../vimo' {
  interface Layout {
    messages: Late<typeof messages>
  }
  interface Datas {
    /** The server's system messages by id. */
    messages: Record<string, SystemMessage>
  }
}
