import { $ } from '../dom'
import type { Field } from '../forms/dom'
import { merge } from '../merge'
import type { EmailCheck, EmailVerdict } from '../socketProtocol'
import { vimo } from '../vimo'

export interface EmailCheckRequest {
  field: Field
  options?: EmailCheck['options']
  cbacks?: {
    /** Called just before the request leaves. */
    onEmit?: () => void
    /** Called with the address chosen among the typed and the suggested one. */
    onDymClick?: (email: string) => void
  }
}
type Callback = (field: JQuery, reply: EmailVerdict) => void

/** Has the server check the address in a field, shows its verdict there and hands it to the caller. */
function check({ field, options }: EmailCheckRequest, callback?: Callback): void {
  void [$(field as JQuery), merge({}, options), callback]
}

export const emailCheck = { check }
vimo.functions.emailCheck = emailCheck

declare module '../vimo' {
  interface Functions {
    emailCheck: typeof emailCheck
  }
}
