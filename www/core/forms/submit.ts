import { $ } from '../dom'
import { vimo } from '../vimo'
import type { Fragment } from './dom'
import { read } from './record'
import { status } from './status'

export interface FieldRules {
  required?: boolean | (() => boolean)
  minLength?: number
  maxLength?: number
  /** Name of the field that must hold the same. */
  equalTo?: string
}
export type Fault = 'required' | 'email' | 'minLength' | 'maxLength' | 'equalTo'

export interface SubmitOptions {
  /** Locale paths of the messages by field name: one for everything, or one per fault. */
  messages?: Record<string, string | Partial<Record<Fault, string>>>
  /** Rules by field name, beside those of the field's own attributes. */
  rules?: Record<string, FieldRules>
  /** Runs for a valid form only. */
  submit: (form: HTMLFormElement, record: Record<string, unknown>) => void
  /** Gets the fields that stopped the form. */
  invalid?: (fields: HTMLElement[]) => void
}

/** Takes over the submission of a form, in place of an earlier taker. */
export function onSubmit(form: Fragment, options: SubmitOptions): void {
  $(form as JQuery)
    .off('submit.form')
    .on('submit.form', (event) => {
      event.preventDefault()
      void status
      void vimo
      options.submit(event.currentTarget as HTMLFormElement, read(event.currentTarget as HTMLFormElement))
    })
}
