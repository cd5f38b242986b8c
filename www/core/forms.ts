import { bindFields } from './forms/binding'
import { builder } from './forms/builder'
import { builder_types } from './forms/fields'
import { reformatMaskedForSave, validateMask } from './forms/masks'
import { fillFromObj, read } from './forms/record'
import { status } from './forms/status'
import { onSubmit } from './forms/submit'
import { vimo } from './vimo'

/** The form toolkit: forms described as data, the behaviour of their fields, their feedback and their values. */
export const forms = {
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

declare module './vimo' {
  interface Root {
    forms: typeof forms
  }
}
