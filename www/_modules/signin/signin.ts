import type { MessageOf } from '../../core/protocol'
import type { CustomerRecord } from '../../core/records'
import { vimo } from '../../core/vimo'

/** A sign-in answer; the maintenance sign-in and the restored session hand theirs here too. */
export interface SigninAnswer {
  result?: string
  user?: CustomerRecord
}

declare module '../../core/protocol' {
  interface FromServer {
    'signin/signin': SigninAnswer
    'signin/signinUnattended': SigninAnswer
    'signin/getGuestID': { id: string; branch?: string; noRedirect?: boolean }
  }
  interface Requests {
    'signin/getGuestID': { datas: { branch: string; zoneid?: string | null }; reply: undefined }
  }
}

export interface SigninModule {
  routeEvent(message: MessageOf<'signin'>): void
  /** Installs a customer who has signed in, and goes to the page named. */
  signinSuccess(message: { action: string; datas: SigninAnswer }, redirect: string): void
  /** Keeps the guest's marks in step with the site's options and the customer record. */
  checkGuestRequirements(): void
  /** The customer goes on without an account. */
  guestClicked(): void
  getGuestID: { _init(request: { branch: string; zoneid?: string | null }): void }
  removeGuestReferences(): void
}

declare module '../../core/vimo' {
  interface Modules {
    signin: SigninModule
  }
}

vimo.modules.signin = {} as SigninModule
