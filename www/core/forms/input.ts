// What fields and forms do while the customer fills them in: their masks, their feedback and the way that they are sent.
import { join } from '../late'
import { vimo } from '../vimo'
import { bindMasks } from './maskFields'
import { reformatMaskedForSave, validateMask } from './masks'
import { status } from './status'
import { onSubmit } from './submit'

const input = { validateMask, reformatMaskedForSave, status, onSubmit }
const masks = { bindMasks }

export type Input = typeof input
export type Masks = typeof masks

join(vimo.forms, input)
join(vimo.forms.bindFields, masks)
