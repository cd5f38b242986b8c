/*
 * Composes SVG pictures and keeps them in one map for the whole module, under an id made from
 * their key. The exported drawing functions hand a callback to add, which registers the picture at
 * once but runs the callback when svg is first called for a width. Callbacks place emoji and
 * shapes as references, and parts then embeds the definitions that those references need. A
 * picture can be looked up once the code that creates it has run. Random positions are seeded with
 * the key, so a picture looks the same at every start.
 */
import { createHash } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import { id } from './id'

/**
 * The merchant's photographer: pictures are put together from the emoji of `@lobehub/fluent-emoji-3d`, as SVG with the
 * parts inside.
 */
export interface Picture {
  id: string
  /**
   * Width and height are the full size in the drawing's own units, and the width is also the upper
   * limit for copies.
   */
  width: number
  height: number
  /** The drawing as a copy of this width has it. */
  svg: (width?: number) => string
}

/**
 * Filled by add alone, and nothing is taken out of it.
 */
const pictures = new Map<string, Picture>()
export const pictureOf = (name: string): Picture | undefined => pictures.get(name)

/** What the records say of a picture. The size is the one that the picture is drawn in. */
interface ImageInfos {
  id: string
  size: string
  mimetype: string
}
/**
 * An 800 by 600 picture gives the size '800x600'.
 */
export const infosOf = ({ id, width, height }: Picture): ImageInfos => ({
  id,
  size: `${width}x${height}`,
  mimetype: 'image/png',
})

/**
 * Resolving the package's own package.json finds its folder wherever the package manager has put
 * it. If it is not installed, this throws while the module loads.
 */
const emojis = dirname(createRequire(import.meta.url).resolve('@lobehub/fluent-emoji-3d/package.json'))

/** Toppings as they lie on a pizza, and the house's flame, each in a square of 100. */
const shapes: Record<string, string> = {
  flame:
    '<path d="M54 3C60 25 88 36 86 66 84 86 68 98 50 98S16 86 14 64C13 48 24 40 28 26 36 32 40 38 40 46 52 36 56 20 54 3Z" fill="#f0592a"/><path d="M52 40C56 54 72 60 71 76 70 88 61 95 50 95S30 88 30 75C30 66 36 61 39 54 44 58 46 61 46 66 52 60 54 50 52 40Z" fill="#fdb52f"/><path d="M51 68C54 76 60 79 59 86 58 92 55 95 50 95S41 91 41 86C41 79 48 76 51 68Z" fill="#fff1b8"/>',
  pepperoni:
    '<circle cx="50" cy="50" r="44" fill="#a92c1b"/><circle cx="50" cy="50" r="37" fill="#c8412a"/><g fill="#e58d6f" opacity=".8"><circle cx="36" cy="38" r="5"/><circle cx="62" cy="33" r="4"/><circle cx="66" cy="60" r="6"/><circle cx="42" cy="66" r="4"/></g>',
  mushroom:
    '<path d="M8 52C8 22 30 10 50 10s42 12 42 42c0 12-22 10-30 8l3 30H35l3-30C30 62 8 64 8 52Z" fill="#f3e6d0" stroke="#a98763" stroke-width="5"/><path d="M24 48c6-20 46-20 52 0" fill="none" stroke="#c3a481" stroke-width="5"/>',
  basil:
    '<path d="M50 4c34 20 38 62 0 92C12 66 16 24 50 4Z" fill="#3f8f3a"/><path d="M50 14v76M50 40l18-12M50 40 32 28M50 62l18-12M50 62 32 50" stroke="#8fc76a" stroke-width="4" fill="none"/>',
  olive:
    '<circle cx="50" cy="50" r="26" fill="none" stroke="#3a2f3f" stroke-width="22"/><path d="M28 36a26 26 0 0 1 20-14" stroke="#85748c" stroke-width="5" fill="none"/>',
  onion:
    '<g fill="none" stroke-width="8"><circle cx="50" cy="50" r="42" stroke="#a2457f"/><circle cx="50" cy="50" r="29" stroke="#e6bfd6"/></g>',
  tomato:
    '<circle cx="50" cy="50" r="43" fill="#d6301f"/><circle cx="50" cy="50" r="36" fill="#ee6a4d"/><g fill="#f8c7a0"><ellipse cx="50" cy="30" rx="9" ry="12"/><ellipse cx="50" cy="70" rx="9" ry="12"/><ellipse cx="30" cy="50" rx="12" ry="9"/><ellipse cx="70" cy="50" rx="12" ry="9"/></g>',
  ham: '<path d="M10 40c10-36 44-20 58-28 26 6 26 40 14 58-12 22-32 12-46 20C14 88 2 66 10 40Z" fill="#f2a7a0"/><path d="M22 46c14-22 36-8 50-16M26 70c16-14 34-2 48-14" stroke="#fbe0d8" stroke-width="7" fill="none"/>',
  chili:
    '<path d="M58 22C84 30 92 62 68 80 50 92 22 92 8 78 34 80 48 68 46 48 45 36 48 26 58 22Z" fill="#d7262b"/><path d="M62 32C76 42 76 62 60 74" fill="none" stroke="#f4776a" stroke-width="5" stroke-linecap="round"/><path d="M44 32C44 18 58 12 70 20L72 30C62 26 54 28 44 32Z" fill="#4f9a3c"/><path d="M58 18C58 10 64 5 72 4" fill="none" stroke="#4f9a3c" stroke-width="7" stroke-linecap="round"/>',
  pepper:
    '<path d="M12 70C8 24 60 0 90 26" fill="none" stroke="#d7382a" stroke-width="17" stroke-linecap="round"/><path d="M18 66C18 32 58 12 84 28" fill="none" stroke="#f58a66" stroke-width="4" stroke-linecap="round"/>',
}

/**
 * A shape keeps its name; an emoji becomes its code points in hex, which is also the name of its
 * image file. Spreading the string goes by code points, so '🍅' gives '1f345' and not two surrogate
 * halves. An emoji of several code points has them joined by hyphens.
 */
const codeOf = (name: string): string =>
  name in shapes ? name : [...name].map((sign) => sign.codePointAt(0)!.toString(16)).join('-')

/** The emoji and shapes that a drawing uses, each held once. */
function parts(drawing: string): string {
  // The pattern relies on the exact form of the reference that piece writes, so the two must
  // change together. The set embeds an emoji once, even where a pizza shows it five times.
  const codes = new Set([...drawing.matchAll(/href="#e-([^"]+)"/g)].map((match) => match[1]!))
  return [...codes]
    .map((code) => {
      // Shapes and emoji both fill a square of 100, which lets piece scale them alike.
      if (code in shapes) return `<g id="e-${code}">${shapes[code]}</g>`
      // A missing file throws here, at the first drawing and not when the picture is registered.
      const data = readFileSync(join(emojis, 'assets', `${code}.webp`), 'base64')
      return `<image id="e-${code}" width="100" height="100" href="data:image/webp;base64,${data}"/>`
    })
    .join('')
}

/** The same numbers between 0 and 1 for the same picture at every start. */
function dice(seed: string): () => number {
  // The first four bytes of the hash serve as the starting state, so a changed key gives another
  // layout.
  let state = createHash('sha1').update(seed).digest().readUInt32LE()
  return () => {
    // Math.imul keeps the low 32 bits of the product but may return a negative number. The shift
    // by zero brings the sum back to an unsigned 32-bit value, so the division below gives at
    // least 0 and less than 1.
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0
    return state / 2 ** 32
  }
}

/** Copies up to this width show a dish by itself: what lies beside it would be too small to see, and most of the weight. */
const smallWidth = 200

/**
 * The callback may run several times, once for each width asked for, so it must depend on nothing
 * but its arguments and fixed values.
 */
function add(
  key: string,
  width: number,
  height: number,
  draw: (random: () => number, isSmall: boolean) => string,
): Picture {
  const drawn = new Map<number, string>()
  // Smaller copies bear the full width and height too; the width asked for changes the detail, not
  // the stated size.
  const start = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" width="${width}" height="${height}">`
  const name = id('picture', key)
  // The same key gives the same id, and the later picture would silently replace the earlier one
  // in the map.
  if (pictures.has(name)) throw new Error(`Two pictures are called ${key}`)
  const picture: Picture = {
    id: name,
    width,
    height,
    svg(asked = width) {
      // Asking for 2000 of a picture 800 wide gives 800, and so shares the cached drawing with a
      // call without a width.
      const size = Math.min(asked, width)
      if (!drawn.has(size)) {
        // Nobody sees more than a tenth of a point.
        const drawing = draw(dice(key), size <= smallWidth).replace(/(\.\d)\d+/g, '$1')
        // Shadows and soft edges cost the page most, and hardly show on a copy.
        const plain = size < width ? drawing.replace(/<filter.*?<\/filter>| filter="[^"]*"/gs, '') : drawing
        // The parts are collected from the finished drawing, so a small dish does not carry the
        // images of what was left out. Coming last, they also escape the shortening of decimals
        // and the removal of filters above.
        drawn.set(size, `${start}<defs>${parts(plain)}</defs>${plain}</svg>`)
      }
      return drawn.get(size)!
    },
  }
  pictures.set(picture.id, picture)
  return picture
}

/**
 * Also defines the "light" gradient and the "shade" filter. A drawing that refers to url(#shade)
 * has to include this backdrop.
 */
const backdrop = (color: string, width: number, height: number): string => `
  <defs>
    <radialGradient id="light" cx="50%" cy="38%" r="75%">
      <stop offset="0" stop-color="#fff" stop-opacity=".75"/><stop offset="1" stop-color="#fff" stop-opacity="0"/>
    </radialGradient>
    <filter id="shade" x="-30%" y="-30%" width="160%" height="160%">
      <feDropShadow dx="0" dy="14" stdDeviation="16" flood-color="#3b2414" flood-opacity=".28"/>
    </filter>
  </defs>
  <rect width="${width}" height="${height}" fill="${color}"/><rect width="${width}" height="${height}" fill="url(#light)"/>`

/**
 * The transforms work from right to left: the middle of the square moves to the origin, is scaled
 * and turned there, and then goes to x and y. So x and y are the centre: size 340 at x 400 is
 * scaled by 3.4 and reaches from 230 to 570. The turn is in degrees.
 */
const piece = (emoji: string, x: number, y: number, size: number, turn = 0): string =>
  `<use href="#e-${codeOf(emoji)}" transform="translate(${x} ${y}) rotate(${turn}) scale(${size / 100}) translate(-50 -50)"/>`

/** A dish on its own, with up to four things beside it. */
export function dish(key: string, color: string, main: string, ...others: string[]): Picture {
  return add(key, 800, 600, (_random, isSmall) => {
    const beside = isSmall ? [] : others
    const places: [x: number, y: number, size: number, turn: number][] = [
      [178, 432, 132, -14],
      [628, 440, 124, 12],
      [634, 170, 104, 18],
      [166, 176, 100, -16],
    ]
    // A fifth thing would wrap round to the first place and lie on top of what is there.
    const around = beside.map((emoji, index) => piece(emoji, ...places[index % places.length]!)).join('')
    // The main emoji grows from 340 to 390 when nothing lies beside it, which includes small
    // copies of a dish that has company at full size.
    return `${backdrop(color, 800, 600)}<g filter="url(#shade)">${around}${piece(main, 400, 300, beside.length ? 340 : 390)}</g>`
  })
}

/** A pizza from above, with its toppings spread over it. */
export function pizza(key: string, color: string, sauce: 'tomato' | 'white' | 'pesto', ...toppings: string[]): Picture {
  // The order of the calls to random decides the layout: one more call among the spots would move
  // the cheese and toppings as well. At least one topping is needed, since the places are filled
  // by the remainder of a division by their number.
  return add(key, 800, 600, (random) => {
    const sauces = { tomato: '#c5401f', white: '#f1dfb6', pesto: '#7d9a3c' }
    // Dark specks on the rim. Their centres lie 240 to 254 from the middle and their radius stays
    // below 11, which keeps them between the sauce at 226 and the edge at 268.
    const spots = Array.from({ length: 22 }, (_, index) => {
      const angle = (index / 22) * 2 * Math.PI + random() * 0.2
      const away = 240 + random() * 14
      return `<circle cx="${400 + away * Math.cos(angle)}" cy="${300 + away * Math.sin(angle)}" r="${3 + random() * 8}" fill="#5d3416" opacity="${0.25 + random() * 0.4}"/>`
    }).join('')
    // The square root spreads the cheese evenly over the area; a plain random distance would crowd
    // it in the middle. Blobs can reach beyond 224, where the "top" clip cuts them off.
    const cheese = Array.from({ length: 26 }, () => {
      const angle = random() * 2 * Math.PI
      const away = Math.sqrt(random()) * 195
      return `<ellipse cx="${400 + away * Math.cos(angle)}" cy="${300 + away * Math.sin(angle)}" rx="${22 + random() * 26}" ry="${18 + random() * 20}" fill="#fbeec4" opacity=".85"/>`
    }).join('')
    // Rings of toppings: one in the middle, the others turned against each other.
    const places = [
      ...Array.from({ length: 9 }, (_, index) => [index / 9, 168] as const),
      ...Array.from({ length: 5 }, (_, index) => [index / 5 + 0.1, 88] as const),
      [0, 0] as const,
    ]
    // Fifteen places take the toppings in turn: with three toppings, the middle at index 14 gets
    // the third. The angle varies by up to 0.1 radians either way, which does not move the middle,
    // as its distance is 0.
    const spread = places
      .map(([turn, away], index) => {
        const angle = turn * 2 * Math.PI + (random() - 0.5) * 0.2
        return piece(
          toppings[index % toppings.length]!,
          400 + away * Math.cos(angle),
          300 + away * Math.sin(angle),
          76 + random() * 16,
          random() * 360,
        )
      })
      .join('')
    // Later elements cover earlier ones, so the order is crust, specks, sauce, cheese, toppings.
    return `${backdrop(color, 800, 600)}
      <defs>
        <radialGradient id="crust"><stop offset=".8" stop-color="#eab567"/><stop offset=".93" stop-color="#d9954a"/><stop offset="1" stop-color="#b8722f"/></radialGradient>
        <clipPath id="top"><circle cx="400" cy="300" r="224"/></clipPath>
        <filter id="soft"><feGaussianBlur stdDeviation="3"/></filter>
      </defs>
      <circle cx="400" cy="300" r="268" fill="url(#crust)" filter="url(#shade)"/><g filter="url(#soft)">${spots}</g>
      <circle cx="400" cy="300" r="226" fill="${sauces[sauce]}"/>
      <g clip-path="url(#top)" filter="url(#soft)">${cheese}</g>
      <g filter="url(#shade)">${spread}</g>`
  })
}

/** A wide picture for banners and backgrounds. */
export function banner(key: string, color: string, ...emojis: string[]): Picture {
  return add(key, 1600, 420, (random) => {
    // Each emoji has a column of equal width and stands in its middle: four emojis give columns of
    // 400 with centres at 200, 600, 1000 and 1400.
    const step = 1600 / emojis.length
    const row = emojis.map((emoji, index) =>
      piece(emoji, step * (index + 0.5), 210 + (random() - 0.5) * 90, 210 + random() * 80, (random() - 0.5) * 40),
    )
    return `${backdrop(color, 1600, 420)}<g filter="url(#shade)">${row.join('')}</g>`
  })
}

/** Small things strewn thinly over a page, quiet enough to read over. */
export function strewn(key: string, color: string, ...things: string[]): Picture {
  return add(key, 1600, 1200, (random) => {
    // A grid of six columns and five rows. Odd rows shift right by 66 and even rows left, so that
    // the columns do not line up. Things are dealt out row by row; a list of six would put the
    // same thing in a column all the way down.
    const places = Array.from({ length: 6 * 5 }, (_, index) => {
      const [column, row] = [index % 6, Math.floor(index / 6)]
      const x = 133 + column * 267 + (row % 2 ? 66 : -66) + (random() - 0.5) * 60
      return piece(things[index % things.length]!, x, 120 + row * 240 + (random() - 0.5) * 60, 62, random() * 360)
    })
    return `<rect width="1600" height="1200" fill="${color}"/><g opacity=".4">${places.join('')}</g>`
  })
}

const wordmark = readFileSync(join(import.meta.dirname, 'wordmark.svg'), 'utf8')

/** The house's mark: a sign and the name, in drawn letters that need no typeface, on nothing. */
export function mark(key: string, color: string, sign: string): Picture {
  // Only the first '<svg' is replaced, which turns the file's root into a nested element with a
  // place of its own. The root must not already have these attributes, since XML forbids an
  // attribute twice on one element.
  const letters = wordmark.replace('<svg', `<svg x="152" y="66" width="484" height="73" fill="${color}"`)
  // The sign is 140 wide around x 72, so it ends at 142, just before the letters at 152.
  return add(key, 640, 200, () => piece(sign, 72, 94, 140) + letters)
}
