/*
 * Feeds the text, JSON and number helpers literal inputs and compares their whole results. The
 * helpers are imported straight from their modules, except the literal replacement, which is
 * reached through `vimo.functions`, where importing the strings module puts it. The cases hand
 * nothing on to each other, so their order doesn't matter.
 */
import { expect, test } from 'vitest'
import { vimo } from '../vimo'
import { lenientJson } from './json'
import { numbers, wholePercent } from './numbers'
import { base64, jsonSyntaxHighlight, removeAccents } from './outside'
import { decodeHtmlEntity, encodeHtmlEntity, nl2br } from './strings'

test('markup and references become plain text, and nothing in them runs', () => {
  expect(decodeHtmlEntity('Caf&eacute; <b>Rose</b> &amp; fils')).toBe('Café Rose & fils')
  // In a live document the broken image would run its handler and set `ran`; a template's content
  // stays inert.
  expect(decodeHtmlEntity('<img src=x onerror="globalThis.ran = 1">1 &lt; 2')).toBe('1 < 2')
  expect(globalThis).not.toHaveProperty('ran')
  // References are written up to U+9999: 漢 is U+6F22, 28450 in decimal, while ꟿ is U+A7FF and
  // stays.
  expect(encodeHtmlEntity('é <b>&</b> 漢 ꟿ')).toBe('&#233; &#60;b&#62;&#38;&#60;/b&#62; &#28450; ꟿ')
})

test.each([
  ['Crème brûlée', 'Creme brulee'],
  ['Œuf à la coque, Straße, Łódź, Ærø', 'OEuf a la coque, Strasse, Lodz, AEro'],
  ['Tiramis&ugrave;', 'Tiramisu'],
  ['5 € – 漢字', '5 € – 漢字'],
])('%s without accents is %s', (text, plain) => {
  expect(removeAccents(text)).toBe(plain)
})

test('tokens of JSON are marked by kind', () => {
  const marked = jsonSyntaxHighlight('{"a<b": [-1.5e3, true, null, "x: \\"1\\""]}')
  // Turns each span into "(class text)". A key's colon belongs to its token, and escaped quotes
  // don't end a string.
  expect(marked.replace(/<span class="(\w+)">(.*?)<\/span>/g, '($1 $2)')).toBe(
    '{(key "a&lt;b":) [(number -1.5e3), (boolean true), (null null), (string "x: \\"1\\"")]}',
  )
})

test('each kind of line break counts once', () => {
  expect(nl2br('a\r\nb\n\nc')).toBe('a<br />\r\nb<br />\n<br />\nc')
  expect(nl2br('a\rb', false)).toBe('a<br>\rb')
})

test('any text can be encoded', () => {
  expect(base64.encode('abc')).toBe('YWJj')
  // Decoding gives the form that `escape` writes, not the text itself, because `btoa` refuses
  // characters above U+00FF.
  expect(atob(base64.encode('é €/漢'))).toBe('%E9%20%u20AC/%u6F22')
})

test.each([
  [999, '999 B', '999 B'],
  [1536, '1.5 KiB', '1.5 kB'],
  [-2048, '-2.0 KiB', '-2.0 kB'],
  [1024 ** 2, '1.0 MiB', '1.0 MB'],
  [1e30, '827180.6 YiB', '1000000.0 YB'],
])('%d bytes are %s or %s', (bytes, binary, decimal) => {
  expect([numbers.humanSize(bytes), numbers.humanSize(bytes, true)]).toEqual([binary, decimal])
})

test('numbers are filled with zeros', () => {
  // The point isn't counted: 5.5 at width 4 gets four digits.
  expect([numbers.zeroFill(5, 2), numbers.zeroFill(123, 2), numbers.zeroFill(5.5, 4)]).toEqual(['05', '123', '005.5'])
})

test('JSON is read leniently', () => {
  expect(lenientJson.parse(' ""{"a": "b\\nc"}"" ')).toEqual({ a: 'b\nc' })
  expect(lenientJson.validate('{"a": "cr\\u00e8me"}')).toEqual({ a: 'crème' })
  expect(lenientJson.parse('{"a": "sweet\\sour"}')).toEqual({ a: 'sweet sour' })
  // A raw line break inside a string comes out as a backslash and an "n", two characters.
  expect(lenientJson.parse('{"a": "two\nlines"}')).toEqual({ a: 'two\\nlines' })
  expect(lenientJson.parse({ a: 1 })).toEqual({ a: 1 })
  expect(() => lenientJson.parse('{')).toThrow(SyntaxError)
  expect([lenientJson.validate('[1]'), lenientJson.validate('{'), lenientJson.validate(5)]).toEqual([[1], false, false])
})

test('shares are cut to whole percent without the error of binary fractions', () => {
  // 0.29 * 100 is 28.999999999999996 in floating point, which plain truncation would make 28. A
  // whole of 0 gives 0.
  expect([wholePercent(29, 100), wholePercent(550, 1100), wholePercent(199, 200), wholePercent(5, 0)]).toEqual([
    29, 50, 99, 0,
  ])
})

test.each([
  ['a.b.A', '.', '$&', false, 'a$&b$&A'],
  ['a.b.A', 'a', 'x', true, 'x.b.x'],
  ['a.b.A', 'a', (match: string) => match.toUpperCase(), false, 'A.b.A'],
])('%s with every "%s" replaced', (text, search, replacement, ignoreCase, result) => {
  // As a pattern "." would match every character, and "$&" would put the match back in.
  expect(vimo.functions.replaceAll(text, search, replacement, ignoreCase)).toBe(result)
})
