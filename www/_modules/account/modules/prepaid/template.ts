/*
 * Builds the markup of the prepaid part: the panel of devices, the list that fills it, and the
 * dialogs for a refill and for a new device. The functions return mustache text in which the parts
 * in double braces are filled at rendering, while the texts and icons are put in when the function
 * runs. All are registered under account.prepaid, where the code that opens the dialogs finds
 * them.
 */
import { icon, textOf } from '../../../../core/markup'
import { addTemplates, template } from '../../../../core/templates'
import { refillModal } from '../../refillTemplate'
import '../../../../styles/wallet.scss'

/**
 * The keys are the device types themselves. They give the tiles, the radio values and the titles
 * in this order, so a new type needs a picture here and a title among the texts.
 */
const pictures: Record<string, string> = { accessCard: 'id-card-o', NFCDevice: 'coffee' }
const texts = 'account.prepaid.activateDevice.modal'
const attr = 'autocomplete="off"'

/** The prepaid part of the account page. */
const base = (): string => /* html */ `
{{#modules.prepaid}}<div class="userPrePaid">${template.account.prepaid.devices.base()}</div>{{/modules.prepaid}}`

const refillTexts = 'account.prepaid.refill'
/**
 * The id must stay the one that the refill dialog passes to bindRefill.
 */
const refill = {
  modal: (): string =>
    refillModal({
      id: 'prepaidRefill',
      icon: 'credit-card',
      texts: `${refillTexts}.modal`,
      process: `${refillTexts}.modal.form.process`,
      close: 'forms.buttons.close',
    }),
}

const devices = {
  base: (): string =>
    template.panel({
      cls: 'default userPrePaidDevices',
      header: /* html */ `
<h2 class="panel-title">${icon('wifi')} ${textOf('account.prepaid.devices.title')}</h2>
<button type="button" class="btn btn-default activateDevice">${icon('lightbulb-o')} ${textOf('account.prepaid.devices.activateDevice.btn')}</button>
<button type="button" class="btn btn-default reloadDevices" vimo-lang-title="account.prepaid.balance.reloadBtn">${icon('refresh')}</button>`,
      body: ' ',
    }),

  // The first section repeats for each device; the inverted one appears only when the list is
  // empty. Double braces escape the name, which is the customer's own text.
  body: (): string => /* html */ `
<ul class="myDevicesList">
  {{#devices}}<li data-id="{{id}}" data-type="{{type}}"><span class="devicePicture"></span> {{name}}</li>{{/devices}}
</ul>
{{^devices}}<p>${textOf('account.prepaid.devices.none')}</p>{{/devices}}`,
}

const typeTile = (type: string): string => /* html */ `
<label class="deviceType">
  <input type="radio" name="deviceType" value="${type}">
  ${icon(pictures[type]!, 'fa-2x')} ${textOf(`${texts}.types.${type}.title`)}
</label>`

/**
 * The button stands apart from the form and submits it through its form attribute. It starts
 * disabled, and the form hidden, until a type is chosen and a tag passes the check. One title per
 * type is rendered; the dialog's code hides those that don't match the choice.
 */
const activateDevice = {
  modal: (): string =>
    template.modal({
      id: 'prepaidActivateDeviceModal',
      title: textOf(`${texts}.title`),
      closeBtn: { label: textOf('forms.buttons.close') },
      btns: `<button type="submit" form="prepaidActivateDeviceForm" class="btn btn-primary processActivateDevice" disabled>${icon('lightbulb-o')} ${textOf(`${texts}.form.activate`)}</button>`,
      body: /* html */ `
<div class="deviceTypes" role="radiogroup">${Object.keys(pictures).map(typeTile).join('')}</div>
<div class="deviceForm" hidden>
  <h4>${textOf(`${texts}.form.infos_label`)} ${Object.keys(pictures)
    .map((type) => `<span data-title-of="${type}" vimo-lang="${texts}.types.${type}.title"></span>`)
    .join('')}</h4>
  ${template.formBuilder({
    id: 'prepaidActivateDeviceForm',
    fields: [
      { type: 'hidden', name: 'activateDevice.type' },
      { type: 'rfid', name: 'activateDevice.tag', locale: `${texts}.form.fields.tag`, required: true, attr },
      { type: 'text', name: 'activateDevice.actcode', locale: `${texts}.form.fields.actcode`, attr },
      { type: 'text', name: 'activateDevice.name', locale: `${texts}.form.fields.name`, required: true, attr },
    ],
  })}
</div>`,
    }),
}
const prepaid = { base, refill, devices, activateDevice }
addTemplates('account', { prepaid })

/**
 * Derived from the object, so a template added there is known to the type checker without a second
 * declaration.
 */
type Prepaid = typeof prepaid
declare module '../../../../core/templates' {
  interface PrepaidTemplates extends Prepaid {}
}
