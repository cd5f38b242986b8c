// npm run icons: the icon names of the style sheets, and small fonts with the icons that the client itself uses.
// Run it after using an icon for the first time. Without it the icon shows too, but later, from the full font.
import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { packages } from './setup.mjs'

packages()
const { default: subsetFont } = await import('subset-font')

const root = join(import.meta.dirname, '..')
const folder = join(root, 'www/styles/icons')
const kit = join(root, 'node_modules/@fortawesome/fontawesome-free')
const families = JSON.parse(readFileSync(join(kit, 'metadata/icon-families.json'), 'utf8'))

/** Code and font per icon name. Merchants' templates use the names of version 4, of which the kit keeps a list. */
const icons = new Map()
for (const [name, { unicode, svgs, changes, aliases }] of Object.entries(families))
  if (changes.some((version) => Number.parseInt(version, 10) < 5))
    for (const each of [name, ...(aliases?.names ?? [])])
      icons.set(each, { code: unicode, style: svgs.classic.brands ? 'brands' : 'solid' })

const codeOf = Object.fromEntries(
  Array.from(
    readFileSync(join(kit, 'scss/_variables.scss'), 'utf8').matchAll(/^\$var-([\w-]+): \\(\w+);/gm),
    ([, name, code]) => [name, code],
  ),
)
for (const rule of readFileSync(join(kit, 'scss/_shims.scss'), 'utf8')
  .split('\n.#{v.$css-prefix}.#{v.$css-prefix}-')
  .slice(1)) {
  const name = /^[\w-]+/.exec(rule)[0]
  const icon = icons.get(name) ?? { style: 'solid' }
  if (rule.includes('Brands')) icon.style = 'brands'
  else if (rule.includes('weight: 400')) icon.style = 'regular'
  icon.code = codeOf[/\$var-([\w-]+)/.exec(rule)?.[1]] ?? icon.code
  icons.set(name, icon)
}
for (const [name, { code }] of icons) if (!code) icons.delete(name)

const sources = readdirSync(join(root, 'www'), { recursive: true, encoding: 'utf8' })
  .filter((file) => /\.(ts|html)$/.test(file) && !/\.test\.ts$/.test(file))
  .map((file) => readFileSync(join(root, 'www', file), 'utf8'))
  .join('\n')
// An icon stands in markup as "fa-name" and in the calls that write such markup as 'name' or 'name fa-lg'.
const words = new Set(
  Array.from(sources.matchAll(/fa-([\w-]+)|'([a-z][\w-]*)(?: fa-[\w-]+)*'/g), (match) => match[1] ?? match[2]),
)
/** Name and code of the icons of one font: those that the client itself uses, or the others. */
const iconsOf = (style, used) =>
  [...icons]
    .filter(([name, icon]) => icon.style === style && words.has(name) === used)
    .map(([name, { code }]) => [name, code])
    .sort()

/** Codes as ranges of the style sheet. The large font has ranges too: while it loads, the browser hides what it covers. */
const range = (codes) => codes.map((code) => `U+${code.toString(16)}`).join(', ')
const rangeOfOthers = (codes) =>
  [-1, ...codes]
    .map((code, index) => [code + 1, (codes[index] ?? 0x110000) - 1])
    .filter(([first, last]) => first <= last)
    .map(([first, last]) => `U+${first.toString(16)}-${last.toString(16)}`)
    .join(', ')

/** Writes the font with the icons in use and returns their codes. */
async function subset(style, file) {
  const used = new Set(iconsOf(style, true).map(([, code]) => Number.parseInt(code, 16)))
  const codes = [...used].sort((one, other) => one - other)
  const text = String.fromCodePoint(...codes)
  const font = readFileSync(join(kit, 'webfonts', file))
  writeFileSync(join(folder, `${style}.woff2`), await subsetFont(font, text, { targetFormat: 'woff2' }))
  return codes
}

const solid = await subset('solid', 'fa-solid-900.woff2')
const regular = await subset('regular', 'fa-regular-400.woff2')
const brands = await subset('brands', 'fa-brands-400.woff2')
const map = (used) =>
  ['solid', 'regular', 'brands']
    .map((style) => [style, iconsOf(style, used).map(([name, code]) => `'${name}': '${code}'`)])
    .map(([style, names]) => `${style}: (${names.join(', ')})`)
    .join(', ')
writeFileSync(
  join(folder, '_names.scss'),
  `// Made by "npm run icons".
$used-solid: ${range(solid)};
$other-solid: ${rangeOfOthers(solid)};
$used-regular: ${range(regular)};
$other-regular: ${rangeOfOthers(regular)};
$other-brands: ${rangeOfOthers(brands)};
$used: (${map(true)});
$others: (${map(false)});
`,
)
console.log(`${icons.size} names, ${solid.length + regular.length + brands.length} icons in the small fonts`)
