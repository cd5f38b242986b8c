import { $ } from './dom'
import { fetchAfterwards } from './firstScreen'
import { bindFields } from './forms/binding'
import { builder } from './forms/builder'
import { builder_types } from './forms/fields'
import type { Input, Masks } from './forms/input'
import { fillFromObj, read } from './forms/record'
import { type Late, later } from './late'
import { vimo } from './vimo'

// This file isn't needed before somebody fills in a form.
const input = (): Promise<unknown> => import('./forms/input')
fetchAfterwards(input)

const fields: typeof bindFields & Masks = later(bindFields, {}, input)

/** The form toolkit: forms described as data, the behaviour of their fields, their feedback and their values. */
const forms = {
  builder,
  builder_types,
  bindFields: fields,
  fillFromObj,
  read,
}

vimo.forms = later(forms, {}, input)

// No form ever leaves the page by itself, not even one whose screen hasn't taken over its submission.
$(document).on('submit', 'form[action="nobots.html"]', (event) => {
  // The file that will send the form may still be loading. By this mark it sends it then.
  if (!event.isDefaultPrevented()) event.currentTarget.dataset.isSent = 'early'
  event.preventDefault()
})

declare module './vimo' {
  interface Root {
    forms: typeof forms & Late<Input>
  }
}
