import type { CustomerRecord } from '../../core/records'
import type { SocialProfile } from '../../core/social'
import type { GuestAnswer } from '../signup/protocol'

/** A sign-in answer; the maintenance sign-in and the restored session hand theirs here too. */
export interface SigninAnswer {
  result?: string
  user?: CustomerRecord
}

/** Whether the server knows a visitor whom a social network has named. */
export interface SocialAnswer {
  /** "not_found" when nobody has an account with his address. */
  result: string
  /** The address of the account. */
  email?: string
  /** The account is linked to the network: he is signed in. */
  facebook?: unknown
}

declare module '../../core/protocol' {
  interface FromServer {
    'signin/signin': SigninAnswer
    'signin/signinUnattended': SigninAnswer
    'signin/getGuestID': { id: string; branch?: string; noRedirect?: boolean }
    'signin/signInFB': SocialAnswer
    'signin/signUpFB': SocialAnswer
    /** The answer to "signup/registerGuest", where the server hands it to this module. */
    'signin/registerGuest': GuestAnswer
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
    /** Answered by "signin/signInFB" or "signin/signUpFB". */
    'signin/facebookLogin': {
      datas: { email?: string; fname?: string; lname?: string; token: string; facebook: SocialProfile }
      reply: undefined
    }
    'signin/passwordReset': {
      datas: { passwordReset: { email: string } }
      reply: { result: 'success' | 'is_guest' | 'not_found' | 'already_requested' }
    }
  }
}
