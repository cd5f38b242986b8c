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

declare module '../../core/protocol' {
  interface FromServer {
    'signup/signup': SignUpAnswer
    'signup/registerGuest': { result: string; user?: CustomerRecord; pwdReset?: boolean }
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
