import { $ } from './dom'
import { bindFields } from './forms/binding'
import { builder } from './forms/builder'
import { builder_types } from './forms/fields'
import { reformatMaskedForSave, validateMask } from './forms/masks'
import { fillFromObj, read } from './forms/record'
import { status } from './forms/status'
import { onSubmit } from './forms/submit'
import { vimo } from './vimo'

/** The form toolkit: forms described as data, the behaviour of their fields, their feedback and their values. */
const forms = {
  builder,
  builder_types,
  bindFields,
  validateMask,
  reformatMaskedForSave,
  status,
  fillFromObj,
  read,
  onSubmit,
}

vimo.forms = forms

// No form ever leaves the page by itself, not even one whose screen hasn't taken over its submission.
$(document).on('submit', 'form[action="nobots.html"]', (event) => event.preventDefault())

declare module './vimo' {
  interface Root {
    forms: typeof forms
  }
}
