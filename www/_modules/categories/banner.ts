import { $ } from '../../core/dom'
import { join } from '../../core/late'
import type { CategoryRecord } from '../../core/records'
import { vimo } from '../../core/vimo'
import type { CategoryImage } from './protocol'
import { categoriesOf } from './view'

/** Draws a picture into the holder of a banner, unless it stands there already. */
export function fillBanner(holder: JQuery, image: CategoryImage & { id: string }, cback?: () => void): void {
  const { id: imageid, opacity } = image
  if (!holder.length || holder.find('.ProductImageElement').attr('data-img-id') === imageid) return
  // `loadImages` is to leave the holder alone: the picture inside tells how far it has come.
  holder.attr({ 'data-image-id': imageid, 'data-image-loaded': 'loaded' })
  vimo.modules.products.setImageDOM(holder, { imageid, imageInfos: image, opacity }, cback)
}

/** The picture that stands above the products of a category. */
export function bannerOf(category: CategoryRecord | undefined): (CategoryImage & { id: string }) | undefined {
  const { thumbnail, banner } = category?.options?.images ?? {}
  const image = thumbnail?.id ? thumbnail : banner
  return image?.id && image.id !== 'none' ? { ...image, id: image.id } : undefined
}

/** Shows the picture of a category in the banner of its page. */
function loadBannerImage(id: string, cback?: () => void): void {
  const image = bannerOf(categoriesOf()[id])
  if (!image) return
  const holder = $(`[data-catid="${CSS.escape(id)}"] .categoryBanner .categoryBannerInner`)
  fillBanner(holder, image, cback)
}

join(vimo.modules.categories, { loadBannerImage })

declare module '../../core/vimo' {
  interface CategoriesModules {
    loadBannerImage: typeof loadBannerImage
  }
}
