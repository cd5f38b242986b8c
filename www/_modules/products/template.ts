import { addTemplates } from '../../core/templates'

const products = {
  /** The holder of one image. It shows nothing by itself: the image loader fills it. */
  productImage: (): string => /* html */ `
<div class="ProductImage" data-image-loaded="false"{{#noScale}} data-image-noScale="true"{{/noScale}}{{#noFallback}} data-no-fallback="true"{{/noFallback}}>
  <div class="ProductImageSpinner"></div>
  <div class="ProductImageElement" data-img-id="{{imageid}}" data-img-originalSize="{{imageInfos.size}}" data-img-mime="{{imageInfos.mimetype}}"{{#id}} light-gallery="{{id}}"{{/id}}></div>
</div>`,
}
addTemplates('products', products)

type Products = typeof products

declare module '../../core/templates' {
  interface TemplateTree {
    products: ProductsTemplates
  }
  interface ProductsTemplates extends Products {
    /** These join the tree with the product's own screens. */
    productPage: ProductPageTemplates
    customizeModal: CustomizeModalTemplates
  }
  interface ProductPageTemplates {
    header(): string
    infos(): string
  }
  interface CustomizeModalTemplates {}
}
