import { $ } from '../../core/dom'
import { openPart } from '../../core/parts'
import { type Flag, isTurnedOff } from '../../core/rules/flags'
import { vimo } from '../../core/vimo'
import { productAt } from './status'

/** The server has another picture for a product. */
export function imageUpdate({ datas: { id, image } }: { datas: { id: string; image: string } }): void {
  const record = productAt(id)
  if (!record) return vimo.log('I', `image skipped for product ${id}`)
  record.imageid = image
  // Size and type were those of the picture before.
  delete record.imageInfos
  const item = $('.ItemContainer').filter((_, element) => element.id === `Product${id}`)
  const element = item.find('.ProductImageElement').attr({ 'data-img-id': image, 'data-img-originalSize': '' })
  element.attr('data-img-mime', '').closest('.ProductImage').attr('data-image-loaded', 'false')
  vimo.modules.products.loadImages(item)
}

const hasGallery = (): boolean => !isTurnedOff(vimo.datas.options.design?.products?.imagesGallery?.enabled)

/** Shows the pictures of a product in full size, beginning with the one at a position, else with the main one. */
export function lightbox(id: string, index?: number | string): void {
  if (!hasGallery()) return
  void openPart(
    () => import('./lightbox'),
    ({ openGallery }) => openGallery(id, index),
  )
}

/** Opens the gallery that stands ready, at a position. */
export function lightboxOpen(index?: number | string): void {
  if (!hasGallery()) return
  void openPart(
    () => import('./lightbox'),
    ({ openReady }) => openReady(index),
  )
}

declare module '../../core/records' {
  interface DesignProductsOptions {
    /** Pictures open in full size. */
    imagesGallery?: { enabled?: Flag }
  }
}
