const french = ['fr_CA', 'en_CA']
const english = ['en_CA', 'fr_CA']
/** The languages in which a text is looked for, best first. */
export const fallbacks: Record<string, string[]> = {
  fr_CA: french,
  fr_FR: french,
  en_CA: english,
  en_GB: english,
  en_US: english,
}

/** The first supported language of those that somebody prefers, else one that is related to them. */
export function choose(preferred: readonly string[], supported: readonly string[]): string | undefined {
  const codes = preferred.map((code) => code.replace('-', '_'))
  const beginnings = codes.map((code) => fallbacks[code]?.[0] ?? '')
  return [...codes, ...beginnings].find((code) => supported.includes(code))
}
