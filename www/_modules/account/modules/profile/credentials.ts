/*
 * Runs the dialogs in which the customer changes his e-mail address or his password. Opening one
 * keeps its element in shown; submitting goes through sendOnce, and the answer is handed to the
 * matching answer method together with the dialog that sent it. Called without a dialog, that
 * method uses the open one, if there is one. An address needs a good verdict, kept in its is-valid
 * attribute, before it can be sent.
 */
import { pointOut } from '../../../../core/forms/dom'
import './credentialTemplate'
import { icon, textOf } from '../../../../core/markup'
import { beginAt, dialog } from '../../../../core/page/dialog'
import type { MessageOf } from '../../../../core/protocol'
import { render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import { warnOfCapsLock } from '../../../signin/form'
import { say, sendOnce, tellOtherTabs } from '../../charging'
import { leastPassword } from '../../fcts'
import { receive } from '../../messages'
import { refusalOf } from './refusal'

type Message<Action> = MessageOf<'account'> & { action: Action }

/** Milliseconds for which the customer reads that all went well. */
const readingTime = 1500

/** The dialogs for the e-mail address and the password, while they are open. */
const shown: { email?: JQuery; password?: JQuery } = {}

/**
 * The button is disabled so that the same change can't be submitted again in the 1.5 seconds
 * before the dialog hides.
 */
function succeed(element: JQuery, place: string, path: string): void {
  say(element.find(place), 'success', `${icon('check')} ${textOf(path)}`)
  element.find('.modal-footer .btn-primary').prop('disabled', true)
  setTimeout(() => element.modal('hide'), readingTime)
}

/**
 * Selecting the content lets the customer type over the refused entry right away.
 */
function complain(element: JQuery, name: string): void {
  const field = element.find<HTMLInputElement>(`[name="${name}"]`)
  pointOut(field)
  field.trigger('select')
}

const openEmail = dialog({
  // The customer's record fills the template, which shows its warning if there is a bounce
  // description. Without a customer the empty object leaves the warning out.
  markup: () => render('changeEmail', () => template.account.changeEmail(), vimo.datas.user ?? {}),
  bind(element) {
    shown.email = element
    const form = element.find<HTMLFormElement>('form')
    const address = form.find<HTMLInputElement>('[name="changeEmail.newEmail"]')
    const password = form.find<HTMLInputElement>('[name="changeEmail.password"]')
    // Sets the button and returns the same judgement, so that callers can act on it. The attribute
    // holds text: a missing one and "false" both mean not ready.
    const isReady = (): boolean => {
      const ready = String(password.val()).length >= leastPassword && address.attr('is-valid') === 'true'
      element.find('.saveEmail').prop('disabled', !ready)
      return ready
    }
    const verify = (): void => {
      // An empty address isn't checked, nor one whose check is under way; otherwise each key typed
      // in the password could start another check.
      if (!address.val() || address.attr('data-input-status') === 'loading') return
      vimo.functions.emailCheck.check({ field: address }, () => {
        password.prop('readonly', false)
        isReady()
      })
      // The verdict on an address that was checked before is there at once.
      isReady()
    }
    address
      .on('input', () => {
        // What was said of the former address doesn't hold for this one.
        address.removeAttr('is-valid')
        isReady()
      })
      .on('change', verify)
      // Whoever takes back what he has begun to type changes nothing.
      .on('blur', () => address.attr('is-valid') || verify())
    // Typing the password doubles as a retry: if the address has no verdict at all, it is checked
    // again. One that was found bad has a verdict and isn't.
    password.on('input', () => {
      // The first check may have got lost.
      if (!isReady() && !address.attr('is-valid')) verify()
    })
    isReady()
    warnOfCapsLock(form)
    beginAt(element, '[name="changeEmail.newEmail"]')
    vimo.forms.onSubmit(form, {
      rules: { 'changeEmail.password': { required: true, minLength: leastPassword } },
      // A form can be submitted without a verdict on the address; then the check is started
      // instead of the request.
      submit: (_form, { changeEmail }) =>
        isReady() ? void sendEmail(element, changeEmail as { newEmail: string; password: string }) : verify(),
    })
  },
  // From here on an answer that comes without a dialog finds none.
  closed: () => delete shown.email,
})

async function sendEmail(element: JQuery, datas: { newEmail: string; password: string }): Promise<void> {
  // These two notices take turns: the second gives way while the request runs and comes back
  // whatever the outcome, so the form can be used again after a refusal.
  const [waiting, before] = [element.find('.verifInProgress'), element.find('.verifWillBePerformed')]
  element.find('.verificationFailed').remove()
  waiting.removeAttr('hidden')
  before.attr('hidden', '')
  const answer = await sendOnce('account/changeEmail', datas, {
    dialog: element,
    place: element.find('.changeEmailFormResult'),
    message: 'account.saving.label',
    unknown: 'account.saving.unknown',
  })
  waiting.attr('hidden', '')
  before.removeAttr('hidden')
  // The dialog is passed on, since by now shown may hold another one or none. The other tabs are
  // told afterwards, and only of a success.
  if (answer) changeEmail.answer({ module: 'account', action: 'changeEmail', datas: answer }, element)
  if (answer?.result === 'success') tellOtherTabs()
}

export const changeEmail = {
  _init: (): void => openEmail(),

  /** Tells in the dialog that has asked, or over the page if it is closed by now. */
  answer(message: Message<'changeEmail'>, element = shown.email): void {
    const { datas } = message
    // Comes before the check for a dialog, so the message is taken in even when none is open.
    receive(message)
    if (!element) return
    const place = '.changeEmailFormResult'
    if (datas.result === 'success') return succeed(element, place, 'account.changeEmail.results.success')
    // A bounce description puts the blame on the address, so that field is pointed out below; any
    // other refusal points to the password.
    const detail = datas.bounced?.description
    say(
      element.find(place),
      'error',
      refusalOf((text) => `account.changeEmail.${text}`, { ...datas, detail }),
    )
    complain(element, detail ? 'changeEmail.newEmail' : 'changeEmail.password')
  },
}

const openPassword = dialog({
  markup: () => render('changePass', () => template.account.changePass(), {}),
  bind(element) {
    shown.password = element
    vimo.log('I', 'account.changePass')
    const form = element.find<HTMLFormElement>('form')
    warnOfCapsLock(form)
    beginAt(element, 'form input')
    vimo.forms.onSubmit(form, {
      messages: {
        'changePass.current': { required: 'account.changePass.current.errormessages.notEmpty' },
        'changePass.newPass': {
          required: 'account.changePass.newPass.errormessages.notEmpty',
          minLength: 'account.changePass.newPass.errormessages.minlength',
        },
        'changePass.confirm': {
          required: 'account.changePass.confirm.errormessages.notEmpty',
          equalTo: 'account.changePass.confirm.errormessages.equalTo',
        },
      },
      rules: {
        'changePass.newPass': { required: true, minLength: leastPassword },
        'changePass.confirm': { required: true, equalTo: 'changePass.newPass' },
      },
      // The values go on with their changePass level, as NewPassword describes them, whereas the
      // e-mail dialog sends only what lies inside changeEmail.
      submit: (_form, datas) => void sendPassword(element, datas as unknown as NewPassword),
    })
  },
  closed: () => delete shown.password,
})

interface NewPassword {
  changePass: { current: string; newPass: string; confirm: string }
}

async function sendPassword(element: JQuery, datas: NewPassword): Promise<void> {
  const answer = await sendOnce('account/changePass', datas, {
    dialog: element,
    place: element.find('.changePassFormResult'),
    message: 'account.saving.label',
    unknown: 'account.saving.unknown',
  })
  if (answer) changePass.answer({ module: 'account', action: 'changePass', datas: answer }, element)
}

export const changePass = {
  _init: (): void => openPassword(),

  answer({ datas }: Message<'changePass'>, element = shown.password): void {
    // Logged before the check for a dialog, so the result is recorded also when none is open.
    vimo.log('I', `account.changePass: ${datas.result}`)
    if (!element) return
    const place = '.changePassFormResult'
    if (datas.result === 'success') return succeed(element, place, 'account.changePass.results.success')
    // A warning is neither success nor refusal: the dialog stays open, no field is pointed out,
    // and the reason is looked up by the message of the answer.
    if (datas.result === 'warning') {
      const reason = textOf(`account.changePass.results.error.messages.${datas.message}`)
      const heading = `<h4>${icon('warning')} ${textOf('account.changePass.results.warning')}</h4>`
      return say(element.find(place), 'warning', heading + reason)
    }
    say(
      element.find(place),
      'error',
      refusalOf((text) => `account.changePass.${text}`, datas),
    )
    // Whatever the reason of the refusal, the customer is led back to his current password.
    complain(element, 'changePass.current')
  },
}
