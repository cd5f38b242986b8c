/*
 * Asks a kiosk customer without an account for a first name and keeps it in the cart.
 * askAnonymousInfos decides whether to ask, the dialog renders the registered template, and its
 * submit handler stores the name and closes it. The name in the cart is the shared state: it ends
 * the hold on the dialog and stops later calls from asking again.
 */
import { join } from '../../../../core/late'
import { icon, textOf } from '../../../../core/markup'
import { beginAt, dialog } from '../../../../core/page/dialog'
import { isOn } from '../../../../core/rules/flags'
import { isKiosk } from '../../../../core/state'
import { addTemplates, render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'

const texts = 'home.anonymous.askInfo'
/**
 * Ties the continue button, which is handed over apart from the body, to the form through its form
 * attribute.
 */
const form = 'kioskaskAnonymousInfosForm'

const anonymous = (): string =>
  vimo.layout.modal({
    id: 'kioskaskAnonymousInfosModal',
    close: false,
    title: textOf(`${texts}.title`),
    body: vimo.forms.builder({
      id: form,
      fields: [
        {
          type: 'text',
          name: 'anonymous.firstname',
          nolabel: true,
          required: true,
          locale: `${texts}.fields.firstname`,
        },
      ],
    }),
    btns: `<button type="submit" form="${form}" class="btn btn-primary btn-lg btn-block">${textOf(`${texts}.btn.continue`)} ${icon('chevron-right')}</button>`,
  })
addTemplates('home', { anonymous })

const prompt = dialog({
  // The start screen leads on behind it, and the next customer is asked too.
  isHeld: () => !vimo.datas.cart.anonymous?.firstname,
  markup: () => render('homeAnonymous', () => template.home.anonymous()),
  bind(element) {
    beginAt(element, 'input')
    vimo.forms.onSubmit(element.find('form'), {
      // The dotted field name "anonymous.firstname" arrives as a nested object, hence this
      // parameter, which hides the template function of the same name.
      submit(_form, { anonymous }) {
        // Stored before the dialog is told to hide, because isHeld looks here for the name.
        vimo.datas.cart.anonymous = { ...(anonymous as { firstname?: string }) }
        vimo.modules.cart.save()
        element.modal('hide')
      },
    })
  },
})

/** Asks who orders at a kiosk without an account for his first name, once. */
function askAnonymousInfos(): void {
  const { cart, user } = vimo.datas
  const { askInfos } = vimo.cfg.kiosk?.login?.anonymous ?? {}
  if (!isKiosk() || !isOn(askInfos?.enabled) || !isOn(askInfos?.firstname?.enabled)) return
  // The check for an open dialog lets this be called repeatedly without a second one appearing.
  if (!cart.anonymous?.firstname && !user?.id && !prompt.isOpen()) prompt()
}

join(vimo.modules.home, { askAnonymousInfos })

declare module '../../../../core/vimo' {
  interface HomeModules {
    askAnonymousInfos: typeof askAnonymousInfos
  }
}
declare module '../../../../core/templates' {
  interface HomeTemplates {
    anonymous: typeof anonymous
  }
}
