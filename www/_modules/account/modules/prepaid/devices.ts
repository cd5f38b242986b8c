/*
 * Shows the customer's prepaid devices and ties new ones to his balance. The list is asked for
 * anew at each call and replaces what the panel held. In the dialog, choosing a type opens the
 * form and, in the phone app, lets a tag that is read fill the field; the tag must pass the rfid
 * check before the button can be pressed. Submitting hands the form to activate, which on success
 * refreshes the list and hides the dialog after a pause.
 */
import './template'
import { $ } from '../../../../core/dom'
import { icon, textOf } from '../../../../core/markup'
import { ask } from '../../../../core/page/ask'
import { dialog } from '../../../../core/page/dialog'
import { isPhoneApp } from '../../../../core/state'
import { render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import { readDevices } from '../../cardRecords'
import { say, sendOnce } from '../../charging'
import type { NewDevice } from './protocol'

export const devices = {
  list: {
    /** Shows the devices that may spend the balance, in the panel for them. */
    async init(): Promise<void> {
      const body = $('.userPrePaidDevices .panel-body')
      if (!body.length) return
      vimo.spin(body, true)
      // The panel gets something to read either way: the rendered list or, without an answer, the
      // text that it is late.
      const answer = await ask('account/prepaid/listDevices', {})
      vimo.layout.outContent(
        body,
        answer
          ? render('prepaidDevices', () => template.account.prepaid.devices.body(), {
              devices: readDevices(answer.devices),
            })
          : textOf('account.prepaid.devices.late'),
      )
    },
  },
}

/** The field that each reason of a refusal is about. */
const faults: Record<string, string> = { already_activated: 'tag', activation_code_mismatch: 'actcode' }
const errors = 'account.prepaid.activateDevice.modal.form.result.error'

/** Milliseconds for which the customer sees that his device is active. */
const pause = 3000
/**
 * The tag listener is registered and deleted under this one key, so both places must use the same.
 */
const listener = 'prepaid_activateDevice'

const open = dialog({
  markup: () => render('activateDeviceModal', () => template.account.prepaid.activateDevice.modal()),
  bind(element) {
    const form = element.find('form')
    const tag = form.find<HTMLInputElement>('[name="activateDevice.tag"]')
    const button = element.find<HTMLButtonElement>('.processActivateDevice')
    const show = (sign: string): void => void button.find('.fa').attr('class', `fa fa-${sign}`)
    const check = (): void => {
      const isGood = vimo.functions.validate.rfid(String(tag.val()))
      button.prop('disabled', !isGood)
      show(isGood ? 'lightbulb-o' : 'warning')
      // An empty field keeps the button disabled but isn't marked as an error.
      if (!isGood && tag.val()) vimo.forms.status.set(tag, 'error', textOf(invalidFormat))
      else vimo.forms.status.clear(tag)
    }
    // Setting a value by script fires no change event, so the check is called by hand. " ab12 "
    // becomes "AB12", whether it was typed or read.
    const write = (text: string): void => {
      tag.val(text.trim().toUpperCase())
      check()
    }

    element.on('change', '[name="deviceType"]', ({ currentTarget }) => {
      const type = (currentTarget as HTMLInputElement).value
      form.find('[name="activateDevice.type"]').val(type)
      element.find('.deviceForm').removeAttr('hidden')
      element.find('[data-title-of]').each((_, title) => void (title.hidden = title.dataset.titleOf !== type))
      if (isPhoneApp()) vimo.mobile.nfc.listen(listener, ({ serial = '' }) => write(serial))
    })
    tag.on('change', () => write(tag.val() ?? ''))
    // While he types only the button follows. Trimming and upper case wait for the change event,
    // so the text isn't rewritten under his cursor.
    tag.on('input', () => void button.prop('disabled', !vimo.functions.validate.rfid((tag.val() ?? '').trim())))
    vimo.forms.onSubmit(form, {
      messages: { 'activateDevice.tag': { invalid: invalidFormat } },
      submit: (_, { activateDevice }) => void activate(element, activateDevice as NewDevice, show),
    })
    // Drops the listener, so that a tag read later no longer writes into this form.
    return () => delete vimo.mobile.nfc._onTagCback[listener]
  },
})

const invalidFormat = 'account.prepaid.activateDevice.modal.form.fields.tag.errors.invalidFormat'

async function activate(element: JQuery, device: NewDevice, show: (sign: string) => void): Promise<void> {
  const place = element.find('.prepaidActivateDeviceFormResult')
  const answer = await sendOnce('account/prepaid/activateDevice', device, {
    dialog: element,
    place,
    message: 'account.prepaid.activateDevice.modal.form.sending',
    unknown: 'account.prepaid.activateDevice.modal.form.result.unknown',
  })
  if (!answer) return
  // An answer without an activationResult counts as a refusal with the code internal_error.
  const { result, code = '' } = answer.activationResult ?? { result: 'error', code: 'internal_error' }
  if (result === 'success') {
    say(place, 'success', `${icon('check')} ${textOf('account.prepaid.activateDevice.modal.form.result.success')}`)
    element.find('.deviceTypes, .prepaidActivateDeviceFormFields, .processActivateDevice').hide()
    void vimo.modules.account.prepaid.devices.list.init()
    setTimeout(() => element.modal('hide'), pause)
    return
  }
  show('warning')
  // Only codes in the table have a text of their own here: already_activated is shown as such,
  // while an unknown or empty code falls back to internal_error.
  say(place, 'error', textOf(`${errors}.${Object.hasOwn(faults, code) ? code : 'internal_error'}`))
  // An unknown code gives the name activateDevice.undefined, which no field of the form bears, so
  // nothing is marked.
  const field = element.find(`[name="activateDevice.${faults[code]}"]`)
  if (field.length) vimo.forms.status.set(field, 'error')
}

export const activateDevice = {
  /** Ties another device to the customer's balance. */
  modal(): void {
    open()
  },
}
