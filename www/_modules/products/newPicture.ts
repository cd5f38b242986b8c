import { $ } from '../../core/dom'
import { join } from '../../core/late'
import { vimo } from '../../core/vimo'
import { productAt } from './status'

/** The server has another picture for a product. */
function imageUpdate({ datas: { id, image } }: { datas: { id: string; image: string } }): void {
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

join(vimo.modules.products, { imageUpdate })

declare module '../../core/vimo' {
  interface ProductsModules {
    imageUpdate: typeof imageUpdate
  }
}
