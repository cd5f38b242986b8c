/** Letters that Unicode doesn't take apart, after the plain text that replaces them; small letters follow the capitals. */
const whole = `A:Ⱥ AA:Ꜳ AE:ÆǼǢ AO:Ꜵ AU:Ꜷ AV:Ꜹ B:ɃƁ C:ȻƇ D:ÐĐƉƊ E:Ɇ F:Ƒ G:ǤƓ H:ĦⱧ I:Ɨ J:Ɉ K:ƘⱩ L:ŁȽⱠ M:Ɱ N:Ɲ O:ØǾƟ OE:Œ
  OO:Ꝏ P:ƤⱣ Q:Ɋ R:ɌⱤ SS:ẞ T:ŦƬƮȾ TH:Þ U:Ʉ V:Ʋ W:Ⱳ Y:ƳɎ Z:ƵȤ i:ı j:ȷ n:ŉ`

/** Where the accented, circled and full-width letters stand. */
const ranges = [
  [0xc0, 0x24f],
  [0x1e00, 0x1eff],
  [0x24b6, 0x24e9],
  [0xff21, 0xff5a],
] as const

function build(): Record<string, string> {
  const map: Record<string, string> = {}
  for (const [first, last] of ranges)
    for (let code = first; code <= last; code++) {
      const character = String.fromCharCode(code)
      const plain = character.normalize('NFKD').replace(/[\u0300-\u036f]/g, '')
      if (/^[A-Za-z]+$/.test(plain)) map[character] = plain
    }
  for (const [plain = '', characters = ''] of whole.split(/\s+/).map((entry) => entry.split(':')))
    for (const character of characters) {
      map[character.toLowerCase()] = plain.toLowerCase()
      map[character] = plain
    }
  return map
}

/** The plain text that replaces a character outside plain ASCII. */
export const diacriticsMap: Record<string, string> = build()

/** The text without accents: every character that the table knows is replaced, any other kept. */
export const remove = (text: string): string =>
  text.replace(/[\u007f-\uffff]/g, (character) => diacriticsMap[character] ?? character)
