/*
 * Shows a downtime to whoever is on the site: a dialog that covers the page for customers, a
 * notice for staff. Both are drawn from what view makes of the record. Behind the lock in the
 * dialog waits a sign-in, which locks its fields while its request is on the way. They are freed
 * by showAnswer, which is called from downtime.ts with the reply or by a timer here when none
 * comes.
 */
import { cleanMarkup } from '../../core/clean'
import { $ } from '../../core/dom'
import { escapeMarkup } from '../../core/markup'
import { dialog } from '../../core/page/dialog'
import { request } from '../../core/request'
import { isKiosk, storeKey } from '../../core/state'
import { render, type TemplateCache, template } from '../../core/templates'
import { dateAndTime } from '../../core/time/dates'
import { vimo } from '../../core/vimo'
import { inProgress, isAdmin } from './downtime'
import type { Downtime } from './protocol'
import './template'

/**
 * Must stay the same as the id that the template gives the form; the place for its messages is
 * found by this name with Result after it.
 */
const formId = 'maintenanceOverrideSigninForm'
const controls = 'input, button'
/** Milliseconds after which somebody may try again though nobody has answered. */
const patience = 15_000
/**
 * Runs from a request to its answer. showAnswer clears it, so a reply after 3 seconds keeps the
 * message about a missing answer from appearing at 15.
 */
let waiting: ReturnType<typeof setTimeout> | undefined

/**
 * The merchant's words come from the first language of the fallbacks that has a description which
 * isn't empty. Without one, message is false and the template leaves out the quotation.
 */
function view({ date_start, date_end, type, locales }: Downtime): object {
  const texts = vimo.functions.language._getFallBacks().map((language) => locales?.[language]?.description)
  const message = texts.find(Boolean)
  return {
    type,
    start: dateAndTime(date_start),
    end: dateAndTime(date_end),
    message: message ? cleanMarkup(message, () => $('#downtimeModal blockquote').html(cleanMarkup(message))) : false,
  }
}

const cover = dialog({
  // Asked as a function, since the answer changes while the dialog is open: when the downtime
  // ends, or when an admin signs in.
  isHeld: () => inProgress() && !isAdmin(),
  markup: (downtime: Downtime) => render('modal', () => template.system.downtime.modal(), view(downtime), cache()),
  bind(element) {
    // It comes and goes with the downtime, not some time after it.
    element.removeClass('fade').on('click', '.overrideMaintenanceModal', (event) => {
      event.preventDefault()
      showOverride($(event.currentTarget))
    })
  },
  // The page may have been locked since its start.
  closed: () => void $('html').css('overflow-y', 'auto'),
})

export function showDialog(downtime: Downtime): void {
  // The check in downtime.ts comes here again every five seconds while a downtime lasts; a dialog
  // that is open already is left as it is, with what has been typed into it.
  if (!cover.isOpen()) cover(downtime)
}

/** Staff who may work during a downtime are told that there is one. */
export function showNotice(downtime: Downtime): void {
  // The same repeated check would otherwise add another notice each time.
  if ($('#systemMessages .staticMsg.downtime').length) return
  const html = render('sysmessage', () => template.system.downtime.sysmessage(), view(downtime), cache())
  vimo.layout.outContent('#systemMessages', html.trim(), 'p')
  $('#systemMessages, #systemMessages .staticMsg.downtime').show()
  vimo.log("there's a downtime")
}

/** The sign-in of staff, behind the lock of the dialog. */
function showOverride(lock: JQuery): void {
  lock.hide()
  const html = render('override_form', () => template.system.downtime.override.form(), {}, cache())
  vimo.layout.outContent('#downtimeModal .modal-footer', html.trim(), 1)
  const form = $(`#${formId}`)
  // A kiosk starts with an empty address instead of the one kept in storage. The text "undefined"
  // in storage counts as no address.
  const email = isKiosk() ? '' : vimo.storage.getItem(storeKey('account.email'))
  form.find('[name="signin.email"]').val(email && email !== 'undefined' ? email : '')
  // The first empty field gets the focus: the password where the address is known, else the
  // address.
  form
    .find('input')
    .filter((_, field) => !$(field).val())
    .first()
    .trigger('focus')
  vimo.forms.onSubmit(form, {
    messages: {
      'signin.email': 'signin.boxes.existcust.fields.email.errormessage',
      'signin.password': 'signin.boxes.existcust.fields.password.errormessage',
    },
    submit(_form, { signin }) {
      $(`.${formId}Result`).empty()
      form.find(controls).prop('disabled', true)
      const account = signin as { email: string; password: string }
      const giveUp = (): void => showAnswer(vimo.functions.language.getLocale('signin.result.error.noAnswer'))
      // A request that can't be made gives up at once; one that is under way has until the end of
      // the patience.
      if (request('signin/signinMaintOverride', account, undefined, 'once')) waiting = setTimeout(giveUp, patience)
      else giveUp()
    },
  })
}

const cache = (): TemplateCache => (vimo.datas.tpls.downtime ??= {})

/** Shows what became of a member of staff's sign-in; with nothing to say, the form is free for another try. */
export function showAnswer(text?: string): void {
  clearTimeout(waiting)
  const form = $(`#${formId}`)
  form.find(controls).prop('disabled', false)
  // No text means that the sign-in succeeded: the fields are free again, and no message is drawn.
  if (text === undefined) return
  const html = render('alert_danger', () => vimo.layout.alerts.danger(), { text: escapeMarkup(text) })
  vimo.layout.outContent(`.${formId}Result`, html)
  // The address stays as typed, so another try starts with the password.
  form.find('[name="signin.password"]').trigger('focus')
}
