import { vimo } from '../vimo'
import * as members from './language/members'

vimo.functions.language = { ...members }

declare module '../vimo' {
  interface Functions {
    /** Every text that the customer reads, in the current language: looks texts up, renders them, changes language. */
    language: { [Name in keyof typeof members]: (typeof members)[Name] }
  }
}
