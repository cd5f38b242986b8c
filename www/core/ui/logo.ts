import { $, type Target } from '../dom'
import { arePicturesAwaited } from '../firstScreen'
import type { ImageInfos } from '../records'
import { hasOptions } from '../state'
import { vimo } from '../vimo'
import { until } from '../wait'
import { fadeIn } from './motion'

/** What the image template takes to show a logo. */
interface LogoImage {
  imageid: string
  imageInfos: ImageInfos
  opacity: number
  spinner: boolean
}

interface LogoOptions {
  /** The site's logo, whatever the branch. */
  forceMain?: boolean
  idOnly?: boolean
}

/** The logo that the page shows now; null when there is none. */
function getLogo(options: LogoOptions & { idOnly: true }): string | null
function getLogo(options?: LogoOptions): LogoImage | null
function getLogo({ forceMain, idOnly }: LogoOptions = {}): LogoImage | string | null {
  const { branchs, cart, options } = vimo.datas
  const chosen = forceMain || !cart.branch ? undefined : branchs[cart.branch]?.configs?.logo
  const branch = typeof chosen === 'string' ? { id: chosen } : chosen
  const branchId = branch?.id === 'default' ? undefined : branch?.id
  const imageid = branchId || options.logo
  if (!imageid || imageid === 'none') return null
  const mimetype = (branchId && branch?.mimetype) || options.logoInfos?.mimetype || ''
  return idOnly ? imageid : { imageid, imageInfos: { mimetype }, opacity: 100, spinner: false }
}

/** Shows the logo in the container when it has the class `logo`, else in every element of that class inside it. */
function setLogo(container: Target = 'body'): void {
  until(hasOptions, { every: 100 }, () => {
    const target = $(container as JQuery)
    for (const box of (target.is('.logo') ? target.filter('.logo') : target.find('.logo')).toArray())
      until(
        () => !box.dataset.fading,
        { every: 100 },
        () => showLogo(box),
      )
  })
}

function showLogo(box: HTMLElement): void {
  const logo = vimo.layout.getLogo({ forceMain: box.hasAttribute('data-force-main') })
  if (!logo) {
    box.dataset.logo = 'none'
    return
  }
  delete box.dataset.logo
  const shown = box.querySelector<HTMLElement>(':not([data-image-loaded="failed"]) > .ProductImageElement')
  if (shown?.dataset.imgId === logo.imageid) return
  const { products } = vimo.modules
  // No fallback: any other picture would pass for the logo.
  products.setImageDOM(box, { ...logo, noFallback: true, noLoad: true })
  $(box).find('.ProductImageSpinner').hide()
  products.loadImages(box, () => {
    box.style.opacity = '1'
    // The first screen has it at once.
    if (arePicturesAwaited()) return
    box.dataset.fading = 'true'
    void fadeIn(box, 600).then(() => delete box.dataset.fading)
  })
}

const members = { getLogo, setLogo }
type Members = typeof members
Object.assign(vimo.layout, members)

declare module '../vimo' {
  interface Layout extends Members {}
}
