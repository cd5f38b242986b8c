import { openPart } from '../../core/parts'
import { type Flag, isTurnedOff } from '../../core/rules/flags'
import { vimo } from '../../core/vimo'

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
