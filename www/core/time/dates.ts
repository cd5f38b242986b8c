import dayjs from 'dayjs'
import 'dayjs/locale/en-ca'
import 'dayjs/locale/fr-ca'
import localizedFormat from 'dayjs/plugin/localizedFormat'
import utc from 'dayjs/plugin/utc'

dayjs.extend(utc)
dayjs.extend(localizedFormat)

/** The date library, with the languages that the client speaks. */
export { dayjs }

/** The date library's name of a language code: "fr-ca" for "fr_CA". */
export const dateLocale = (language: string): string => language.toLowerCase().replace('_', '-')

/** A date with its time, the same in every language. */
export const dateAndTime = (value: string | number): string => dayjs(value).format('YYYY-MM-DD HH:mm')
