import type { CustomerRecord } from '../../core/records'

export interface SignUp {
  firstname: string
  lastname: string
  country?: string
  phone: string
  mobile: string
  email: string
  password: string
  optin?: string
  birthdate?: string
  language: string
}
/** "success", or why not. */
export interface SignUpAnswer {
  result: string
  code?: string
  emailCheckCode?: string
  mxCheckErrorDetail?: string
}
export interface GuestRegistration {
  email: string
  password?: string
  firstname?: string
  lastname?: string
  phone?: string
  language?: string
  noSignin?: boolean
  /** The guest's delivery address. */
  address?: { id?: string; phone?: string }
  debug?: unknown
}

export interface GuestAnswer {
  result: string
  /** The customer that the guest has become. */
  user?: CustomerRecord
  /** He gets a password by e-mail. */
  pwdReset?: boolean
}

declare module '../../core/protocol' {
  interface FromServer {
    'signup/signup': SignUpAnswer
    'signup/registerGuest': GuestAnswer
  }
  interface Requests {
    'signup/signup': { datas: { signup: SignUp } }
    /** A guest becomes a customer with an account. */
    'signup/registerGuest': { datas: GuestRegistration }
    'signup/updateGuestInfos': {
      datas: { firstname?: string; lastname?: string; phone?: string; email?: string }
      reply: undefined
    }
  }
}
