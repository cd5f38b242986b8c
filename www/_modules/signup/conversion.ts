import { textOf } from '../../core/markup'
import { ask, refused } from '../../core/page/ask'
import { vimo } from '../../core/vimo'
import { alertOf } from '../signin/markup'

const texts = 'signin.boxes.newcust.guestExists.convert'
/** Milliseconds that the server usually needs. */
const duration = 5000

interface Conversion {
  /** The address of a guest's account. */
  email: string
  /** Where the offer stands, in place of the fields. */
  place: JQuery
  fields: JQuery
  /** Takes another address. */
  field: JQuery
  /** He has asked for a password, not to be signed in. */
  noSignin?: true
  /** The guest has an account now. */
  done?: () => void
}

/** Offers to whoever has ordered as a guest with an address to turn it into an account. */
export function offerConversion(conversion: Conversion): void {
  const { email, fields, field, noSignin, place, done } = conversion
  fields.hide()
  const button = (cls: string, name: string): string =>
    `<button type="button" class="btn ${cls}">${textOf(`${texts}.${name}`)}</button>`
  const buttons = `<div class="conversionButtons">${button('btn-primary btn-lg btnConvertAccount', 'convert')}${button('btn-default btnChangeEmail', 'cancel')}</div>`
  const offer = (alert: string): void => {
    vimo.layout.outContent(place, alert + buttons)
    place.find('.btnConvertAccount').on('click', () => void convert())
    place.find('.btnChangeEmail').on('click', () => {
      place.empty()
      fields.show()
      vimo.forms.status.clear(field)
      field.trigger('focus').trigger('select')
    })
  }
  const convert = async (): Promise<void> => {
    vimo.layout.outContent(place, progressBar)
    const stop = runProgress(place.find('.accountConversionProgress'))
    const answer = await ask('signup/registerGuest', { email, ...(noSignin && { noSignin }) }, { once: true })
    stop()
    if (!answer || answer === refused || answer.result !== 'success') return offer(alertOf('danger', `${texts}.failed`))
    const password = answer.pwdReset ? `<p>${textOf(`${texts}.passrenew`)}</p>` : ''
    vimo.layout.outContent(place, alertOf('success', `${texts}.success`, password))
    done?.()
  }
  offer(alertOf('warning', `${texts}.info`))
}

const progressBar = /* html */ `
<div class="progress accountConversionProgress" role="status"><div class="progress-bar progress-bar-striped active" role="progressbar" aria-valuemin="0" aria-valuemax="100" aria-valuenow="0">0%</div></div>`

/** Lets the bar fill while the server works. Returns what ends it. */
function runProgress(progress: JQuery): () => void {
  const bar = progress.find('.progress-bar')
  const began = performance.now()
  const step = (): void => {
    const part = Math.min(1, (performance.now() - began) / duration)
    const percent = 50 - Math.cos(part * Math.PI) * 50
    bar
      .css('width', `${percent}%`)
      .attr('aria-valuenow', percent)
      .text(`${Math.ceil(percent)}%`)
    if (part === 1) clearInterval(timer)
  }
  const timer = setInterval(step, 50)
  return () => clearInterval(timer)
}
