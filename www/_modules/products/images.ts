import { $ } from '../../core/dom'
import { afterContent, arePicturesAwaited, comesFirst } from '../../core/firstScreen'
import { isPhoneApp } from '../../core/state'
import { render, template } from '../../core/templates'
import { whenInView } from '../../core/ui/inView'
import { play } from '../../core/ui/motion'
import { vimo } from '../../core/vimo'
import { pause } from '../../core/wait'
import type { ImageView } from './products'

type Shown = (image: JQuery) => void

/** Pauses between the tries for a picture that the server has, or may have again soon. */
const pauses = [500, 1000, 2000, 4000]

/** Address of an image: from the content service, or its copy in the media network, sized ("300x200") or not. */
export function getImageUrl(name: string, mediaNetwork = false, size: string | false = false): string {
  if (!name) return ''
  const { cdn, mobile, site } = vimo.cfg
  const bitmapOnly = vimo.vars.svgSupport === false
  const extension = name.includes('.png') ? 'png' : !name.includes('.svg') ? 'jpg' : bitmapOnly ? 'png' : 'svg'
  const base = name.replace('.undefined', '').replace(`.${extension}`, '')
  if (!mediaNetwork)
    return `${mobile ? cdn.userContent : ''}/${site.id}/content/image/${base}.${extension}${bitmapOnly ? '?forcepng=1' : ''}`
  const folder = `${cdn.medias}/${site.id}/${base}/${extension}`
  return size && extension !== 'svg'
    ? `${folder}/${size}/${base}_${size}.${extension}`
    : `${folder}/${base}.${extension}`
}

/** Shows one image in the element. */
export function setImageDOM(
  element: Element | JQuery,
  values: ImageView & { noLoad?: boolean },
  cback?: () => void,
): void {
  const target = $(element as JQuery)
  target.html(render('productImage', () => template.products.productImage(), values, vimo.modules.products._tpls))
  if (!values.noLoad) loadImages(target, () => cback?.())
}

/** Loads every image of the element that still waits or has failed, each as it comes into view. */
export function loadImages(element: Element | JQuery, cback?: Shown): void {
  afterContent(() => watchImages(element, cback))
}

function watchImages(element: Element | JQuery, cback?: Shown): void {
  const waiting = '[data-image-loaded="false"], [data-image-loaded="failed"]'
  const target = $(element as JQuery)
  const found = target.is(waiting) ? target.filter(waiting) : target.find(waiting)
  const holders = found.toArray().filter(picture)
  // All are measured before the first one changes, so that the browser lays the page out once.
  const wishes = holders.map(wishOf)
  for (const [position, holder] of holders.entries()) {
    holder.dataset.imageLoaded = 'loading'
    const wish = wishes[position]!
    // A hidden picture has no size before it comes into view.
    whenInView(holder, () => comesFirst(load(holder, wish.size === '0x0' ? wishOf(holder) : wish, cback)))
  }
}

/** Pixels that a picture takes on the page, with some reserve, in steps that let many holders share one copy. */
type Frame = [width: number, height: number]

interface Wish {
  /** "300x200": what the page needs. */
  size: string
  /** The size is known and smaller than the image's own. */
  scaled: boolean
  /** Ending of the file's type: ".jpg". */
  ending: string
}

const picture = (holder: Element): HTMLElement | null =>
  holder.querySelector<HTMLElement>('.ProductImageElement') ?? holder.querySelector('img')

function frameOf(holder: HTMLElement): Frame {
  const list = holder.closest('.ItemContainer')?.parentElement
  if (!list) return measure(holder)
  // Pictures of a list have the same size. Measuring each would have the browser lay the page out while the list grows.
  const layout = list.parentElement?.className ?? ''
  const known = frames.get(list)
  if (known?.layout === layout) return known.frame
  const frame = measure(holder)
  if (frame[0]) frames.set(list, { layout, frame })
  return frame
}
let frames = new WeakMap<Element, { layout: string; frame: Frame }>()
addEventListener('resize', () => {
  frames = new WeakMap()
})

function measure(holder: HTMLElement): Frame {
  const { backgroundSize, transform } = getComputedStyle(picture(holder)!)
  const matrix = vimo.functions.arrays.matrixToArray(transform)
  const side = (length: number, scale: string | undefined): number =>
    Math.ceil((length * 1.2 * (Number(scale) || 1)) / 100) * (backgroundSize === 'cover' ? 200 : 100)
  return [side(holder.offsetWidth, matrix?.[0]), side(holder.offsetHeight, matrix?.[3])]
}

function wishOf(holder: HTMLElement): Wish {
  const { imgMime, imgOriginalsize = '' } = picture(holder)!.dataset
  const full = imgOriginalsize.split('x').map(Number)
  const size = frameOf(holder)
    .map((side, index) => (full[index] ? Math.min(side, full[index]) : side))
    .join('x')
  const type = imgMime?.split('/').at(-1)?.replace('jpeg', 'jpg').replace('+xml', '')
  return {
    size,
    scaled: size !== imgOriginalsize && holder.getAttribute('data-image-noScale') !== 'true',
    ending: `.${type || 'jpg'}`,
  }
}

/** Tries the image itself, then the site's picture for what has none, then the site's logo. */
async function load(holder: HTMLElement, wish: Wish, cback?: Shown): Promise<void> {
  const image = picture(holder)
  if (!image) return
  image.style.visibility = 'hidden'
  const { erroredImages, options } = vimo.datas
  const own = image.dataset.imgId
  const isAlone = holder.dataset.noFallback === 'true'
  for (const id of isAlone ? [own] : [own, options.menu?.noimageuse, options.logo]) {
    if (!id || id === 'none' || erroredImages.includes(id)) continue
    const address = await find(holder, id, wish).catch(() => null)
    // Meanwhile the holder may have got another picture, which is on a way of its own.
    if (image.dataset.imgId !== own) return
    if (address) return show(holder, image, address, id === own ? 'loaded' : 'fallback', cback)
    // Without an answer nobody knows whether there is one: the next look may find it.
    if (address === undefined) erroredImages.push(id)
    if (isAlone) vimo.log('I', `Background image ${id} cannot be loaded, noFallback=true, exiting.`)
  }
  holder.dataset.imageLoaded = 'failed'
  $(holder).find('.ProductImageSpinner').remove()
}

function show(holder: HTMLElement, image: HTMLElement, address: string, state: string, cback?: Shown): void {
  holder.dataset.imageLoaded = state
  if (image instanceof HTMLImageElement) image.src = address
  else image.style.backgroundImage = `url("${address}")`
  image.style.visibility = ''
  // No more than this: a list shows many pictures while it scrolls, and must not be measured for each.
  // The first ones are there at once.
  if (!arePicturesAwaited()) void play(image, [{ opacity: 0 }, {}], 500)
  setTimeout(() => $(holder).find('.ProductImageSpinner').remove(), 100)
  cback?.($(image))
}

/** The first address at which the image can be had; undefined when there is none. Without a connection it fails. */
async function find(holder: HTMLElement, id: string, { size, scaled, ending }: Wish): Promise<string | undefined> {
  if (isPhoneApp()) {
    const packaged = await findPackaged(id)
    holder.dataset.imageLocal = packaged ? 'true' : 'failed'
    if (packaged) return packaged
  }
  if (vimo.env === 'prod') {
    const copy = getImageUrl(id + ending, true, scaled && size)
    if (await canLoad(copy)) return copy
  }
  const [width, height] = size.split('x').map(Number)
  const plain = getImageUrl(id)
  const limits = scaled && width && height ? `maxwidth=${width}&maxheight=${height}` : ''
  const address = limits ? `${plain}${plain.includes('?') ? '&' : '?'}${limits}` : plain
  for (const rest of [...pauses, 0]) {
    if (await canLoad(address)) return address
    if (!rest || !(await isThere(address))) return undefined
    await pause(rest)
  }
  return undefined
}

/** The picture as it came with the phone app. */
async function findPackaged(id: string): Promise<string | undefined> {
  for (const type of vimo.vars.svgSupport ? ['svg', 'png', 'jpg'] : ['png', 'jpg']) {
    const address = `client/images/${id}.${type}`
    if (await canLoad(address)) return address
  }
  return undefined
}

function canLoad(address: string): Promise<boolean> {
  return new Promise((resolve) => {
    const image = new Image()
    image.fetchPriority = 'high'
    image.onload = () => resolve(true)
    image.onerror = () => resolve(false)
    image.src = address
  })
}

/** The server has the image, or is only troubled for the moment. */
const isThere = (address: string): Promise<boolean> => fetch(address).then(({ ok, status }) => ok || status > 404)
