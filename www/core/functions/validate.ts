import { vimo } from '../vimo'

const byte = '(?:25[0-5]|2[0-4]\\d|[01]\\d{2}|[1-9]?\\d)'
const firstByte = '(?:25[0-5]|2[0-4]\\d|[01]\\d{2}|[1-9]\\d?)'
const topLevel = '(?:com|edu|gov|int|mil|net|org|biz|arpa|info|name|pro|aero|coop|museum|[A-Za-z]{2})'
const address = new RegExp(
  [
    '^(?:https?|ftp)://',
    '(?:[A-Za-z\\d.-]+(?::[A-Za-z\\d.&%$-]+)*@)*',
    `(?:${firstByte}(?:\\.${byte}){3}|(?:[A-Za-z\\d-]+\\.)+${topLevel})`,
    '(?::\\d+)*',
    "(?:/[A-Za-z\\d.,?'+&%$#=~_-]+)*/?$",
  ].join(''),
)

const mailName = "[\\w!#$%&'*+/=?^`{|}~-]+"
const mail = new RegExp(
  `^(${mailName}(?:\\.${mailName})*)@(?:[\\w-]+\\.)*\\w[\\w-]{0,66}\\.(?:[a-z]{2,63}|xn--[a-z\\d-]+)$`,
  'i',
)

const matchesFully = (text: string, pattern: string): boolean => new RegExp(`^(?:${pattern})$`, 'i').test(text)

/** What form fields may hold. Patterns are those of the countries data set. */
export const validate = {
  url: (text: string): boolean => address.test(text),

  /** An e-mail address whose name isn't a number. */
  email(text: string): boolean {
    const name = mail.exec(text)?.[1]
    return name !== undefined && Number.isNaN(Number(name))
  },

  phone: (text: string, pattern: string): boolean => matchesFully(text.replace(/\D/g, ''), pattern),

  rfid: (text: string): boolean => /^[a-z\d]{8,20}$/i.test(text),

  zipCode: (text: string, pattern: string): boolean =>
    matchesFully(text.toUpperCase().replace(/[^A-Z\d]/g, ''), pattern),
}

vimo.functions.validate = validate

declare module '../vimo' {
  interface Functions {
    validate: typeof validate
  }
}
