import { join, type Late } from '../late'
import { vimo } from '../vimo'

type KeyType = 'nav' | 'number' | 'alpha' | 'special' | false

/** What is read of a key event. */
interface PressedKey {
  key?: string
  code?: string
  charCode?: number
  keyCode?: number
  ctrlKey?: boolean
  metaKey?: boolean
  altKey?: boolean
}

const between = (code: number, first: number, last: number): boolean => code >= first && code <= last
const navigation =
  /^(Backspace|Tab|Enter|Shift|Control|Alt|AltGraph|Escape|PageUp|PageDown|End|Home|Insert|Delete|Arrow(Left|Up|Right|Down))$/

const keyboard = {
  /** The class of the pressed key, by which fields accept or refuse it. */
  getType(event: PressedKey): KeyType {
    const { key, charCode, keyCode } = event
    // A shortcut, such as the one that pastes, types nothing by itself.
    if ((event.ctrlKey || event.metaKey) && !event.altKey) return 'nav'
    if (key && key !== 'Unidentified')
      return key.length > 1 ? navigation.test(key) && 'nav' : typeOfCharacter(key, event)
    if (charCode) return typeOfCharacter(String.fromCharCode(charCode), event)
    return typeOfCode(keyCode ?? 0)
  },
}
join(vimo.functions, { keyboard })

function typeOfCharacter(character: string, { code }: PressedKey): KeyType {
  if (character === ' ') return 'nav'
  if (/\d/.test(character) || code?.startsWith('Numpad')) return 'number'
  return /[a-z]/i.test(character) ? 'alpha' : 'special'
}

/** For browsers that tell the key's number only. */
function typeOfCode(code: number): KeyType {
  if ([8, 9, 13, 16, 17, 18, 27, 45, 46].includes(code) || between(code, 32, 40)) return 'nav'
  if (between(code, 48, 57) || between(code, 96, 111)) return 'number'
  if (between(code, 65, 90)) return 'alpha'
  return (between(code, 186, 192) || between(code, 219, 222)) && 'special'
}

declare module '../vimo' {
  interface Functions {
    keyboard: Late<typeof keyboard>
  }
}
