import { vimo } from '../vimo'

/** Line breaks and stray backslashes of texts that were typed or stored as they stood. */
const mended = (text: string): string => text.replace(/\n/g, '\\\\n').replace(/([a-z\d])\\(?=[a-z\d])/gi, '$1 ')

/** Only a text that isn't JSON as it stands is mended: in others, these are the escapes of line breaks and accents. */
function read(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return JSON.parse(mended(text))
  }
}

/** Reads JSON leniently. */
export const lenientJson = {
  /** The parsed value; what is empty or no text comes back as it is. A syntax error reaches the caller. */
  parse<Value = unknown>(value: unknown): Value {
    if (!value || typeof value !== 'string') return value as Value
    let text = value.trim()
    while (text.startsWith('"') && text.endsWith('"')) text = text.slice(1, -1)
    return read(text) as Value
  },

  /** The parsed value, or false when the text can't be parsed. */
  validate<Value = unknown>(text: unknown): Value | false {
    if (!text || typeof text !== 'string') return false
    try {
      return read(text.trim()) as Value
    } catch {
      return false
    }
  },
}

vimo.JSON = lenientJson

declare module '../vimo' {
  interface Root {
    JSON: typeof lenientJson
  }
}
