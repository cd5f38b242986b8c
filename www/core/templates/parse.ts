import Mustache from 'mustache'

/** As the library keeps a template: kind, name or text, begin, end; a section has its content and the place of its end too. */
type Token = [kind: string, value: string, start: number, end: number, content?: Token[], close?: number]

const tag = /\{\{\s*(?:\{\s*(.*?)\s*\}|([#^/&!]?)\s*(.*?)\s*)\}\}/gs
/** Lines with nothing but the begins and ends of sections leave no blanks behind. */
const bareLine = /^[^\S\n]*((?:\{\{\s*[#^/!][^{}]*\}\}[^\S\n]*)+)(?:\n|(?![\s\S]))/gm

/**
 * Reads a template into what the library fills. Its own reader makes a token of each character, which takes longer than
 * all else that a form of some length needs on a slow phone.
 */
export function parse(template: string): { text: string; tokens: string[][] } {
  // Partials and changed delimiters are rare: the library handles them.
  if (/\{\{\s*[=>]/.test(template)) return { text: template, tokens: Mustache.parse(template) as string[][] }
  const text = template.replace(bareLine, (_line, tags: string) => tags.replace(/\}\}[^\S\n]+/g, '}}'))
  const tokens: Token[] = []
  const open: Token[] = []
  let place = tokens
  let end = 0
  const addText = (until: number): void => {
    if (until > end) place.push(['text', text.slice(end, until), end, until])
  }
  for (const found of text.matchAll(tag)) {
    const [whole, raw, kind, name = ''] = found
    const start = found.index
    addText(start)
    end = start + whole.length
    if (raw !== undefined) place.push(['&', raw, start, end])
    else if (kind === '#' || kind === '^') {
      const section: Token = [kind, name, start, end, []]
      place.push(section)
      open.push(section)
      place = section[4]!
    } else if (kind === '/') {
      const section = open.pop()
      if (section?.[1] !== name) throw new Error(`Section "${section?.[1] ?? name}" of a template isn't closed`)
      section[5] = start
      place = open.at(-1)?.[4] ?? tokens
    } else if (kind !== '!') place.push([kind || 'name', name, start, end])
  }
  if (open.length) throw new Error(`Section "${open[0]![1]}" of a template isn't closed`)
  addText(text.length)
  return { text, tokens: tokens as unknown as string[][] }
}
