import type { CustomerRecord } from '../../core/records'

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
    /** Answered by the message "signin/signin", or to the callback of the dialog for known addresses. */
    'signin/signin': { datas: { email: string; password: string } }
    /** Is there an account for this new customer's address? `code` "guestExists" with "not_found": a guest's. */
    'signin/newCust_emailCheck': {
      datas: { email: string | null }
      reply: { result: 'found' | 'not_found' | 'error'; code?: string; domain?: string }
    }
    'signin/passwordReset': {
      datas: { passwordReset: { email: string } }
      reply: { result: 'success' | 'is_guest' | 'not_found' | 'already_requested' }
    }
  }
}
