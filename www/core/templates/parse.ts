/** What a template shows: a text, the value of a field, or what stands in a section. */
export type Part = string | Field | Section

export interface Field {
  /** The steps to the value; none for the record itself. */
  path: string[]
  /** It holds markup. */
  isRaw: boolean
}

export interface Section {
  path: string[]
  /** It shows where there is no value. */
  isInverted: boolean
  parts: Part[]
  /** What stands in it, for a function that wants to fill it itself. */
  text: string
}

interface Marks {
  tag: RegExp
  /** Lines with nothing but the begins and ends of sections leave no blanks behind. */
  tidy: (text: string) => string
}

/** What stands between two marks is a tag. */
function marksOf(open: string, close: string): Marks {
  const [from, to] = [open, close].map((mark) => mark.replace(/\W/g, '\\$&'))
  const blanks = '[^\\S\\n]*'
  const ends = new RegExp(`${to}${blanks}`, 'g')
  const bareLine = new RegExp(
    `^${blanks}((?:${from}\\s*[#^/!][^${from}${to}]*${to}${blanks})+)(?:\\n|(?![\\s\\S]))`,
    'gm',
  )
  return {
    tag: new RegExp(`${from}\\s*(?:\\{\\s*(.*?)\\s*\\}|([#^/&!>=]?)\\s*(.*?)\\s*)${to}`, 'gs'),
    tidy: (text) => text.replace(bareLine, (_line, tags: string) => tags.replace(ends, close)),
  }
}
const usual = marksOf('{{', '}}')

const pathOf = (name: string): string[] => (name === '.' ? [] : name.split('.'))

/** Reads a template in the language of Mustache. There are no others that it could name: such a tag shows nothing. */
export function parse(template: string): Part[] {
  const parts: Part[] = []
  const open: { name: string; section: Section; start: number }[] = []
  let place = parts
  let text = ''
  let end = 0
  let tag = usual.tag
  const follow = (marks: Marks, rest: string): void => {
    tag = marks.tag
    text = text.slice(0, end) + marks.tidy(rest)
  }
  const next = (): RegExpExecArray | null => {
    tag.lastIndex = end
    return tag.exec(text)
  }
  follow(usual, template)
  for (let found = next(); found; found = next()) {
    const [whole, raw, kind = '', name = ''] = found
    const start = found.index
    if (start > end) place.push(text.slice(end, start))
    end = start + whole.length
    if (kind === '#' || kind === '^') {
      const section: Section = { path: pathOf(name), isInverted: kind === '^', parts: [], text: '' }
      place.push(section)
      open.push({ name, section, start: end })
      place = section.parts
    } else if (kind === '/') {
      const last = open.pop()
      if (last?.name !== name) throw unclosed(last?.name ?? name)
      last.section.text = text.slice(last.start, start)
      place = open.at(-1)?.section.parts ?? parts
    } else if (kind === '=') {
      const [from = '', to = ''] = name.replace(/\s*=$/, '').split(/\s+/)
      follow(marksOf(from, to), text.slice(end))
    } else if (!kind || kind === '&') place.push({ path: pathOf(raw ?? name), isRaw: raw !== undefined || !!kind })
  }
  if (open.length) throw unclosed(open[0]!.name)
  if (end < text.length) place.push(text.slice(end))
  return parts
}

const unclosed = (name: string): Error => new Error(`Section "${name}" of a template isn't closed`)
