import type { FieldDescription } from '../../core/forms/description'
import { icon, textOf } from '../../core/markup'
import { template } from '../../core/templates'

interface Look {
  /** Begins the ids of the dialog and of its form. */
  id: string
  icon: string
  /** Locale path of the dialog's texts. */
  texts: string
  process: string
  close: string
  /** Fields that the customer doesn't see. */
  hidden?: FieldDescription[]
}

/** The dialog in which the customer buys something for a balance: what, with which card, and the code of that card. */
export function refillModal({ id, icon: sign, texts, process, close, hidden = [] }: Look): string {
  const field = (name: string, type: string, list?: string): FieldDescription => ({
    type,
    name: `balanceRefill.${name}`,
    locale: `${texts}.form.${name}`,
    required: true,
    attr: 'autocomplete="off"',
    values:
      list &&
      `{{#${list}}}<option value="{{value}}"{{#isExpired}} disabled{{/isExpired}}>{{text}}</option>{{/${list}}}`,
  })
  return template.modal({
    id: `${id}Modal`,
    title: `${icon(sign)} ${textOf(`${texts}.title`)}`,
    closeBtn: { label: textOf(close) },
    btns: `<button type="submit" form="${id}Form" class="btn btn-primary processRefill" disabled>${icon('check')} ${textOf(process)}</button>`,
    body: template.formBuilder({
      id: `${id}Form`,
      note: textOf(`${texts}.form.info`),
      fields: [...hidden, field('pkg', 'select', 'packages'), field('card', 'select', 'cards'), field('cvv', 'cvv')],
    }),
  })
}
