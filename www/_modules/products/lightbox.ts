import PhotoSwipe from 'photoswipe'
import 'photoswipe/style.css'
import { $ } from '../../core/dom'
import { addTemplates, render, template } from '../../core/templates'
import { closeOnBack } from '../../core/ui/back'
import { vimo } from '../../core/vimo'
import { until } from '../../core/wait'
import { productAt } from './status'

const container = '#vimoLightboxImages'
const link = '.vimoLightboxLink'

/** The pictures of a product as links. The gallery takes them from here. */
const lightbox = (): string => /* html */ `
<div id="vimoLightboxImages" lightbox-product="{{id}}" humanReadable="{{name}}" hidden>
  {{#images}}<div data-image-loaded="false"><a class="vimoLightboxLink" href="{{address}}" light-gallery="{{id}}"><img data-img-id="{{image}}" alt="{{name}}"></a></div>{{/images}}
</div>`
addTemplates('products', { lightbox })

declare module '../../core/templates' {
  interface ProductsTemplates {
    lightbox: typeof lightbox
  }
}

/** Shows the pictures of a product in full size, beginning with the one at a position, else with the main one. */
export function openGallery(id: string, index?: number | string): void {
  $(container).remove()
  const record = productAt(id)
  if (!record) return
  const { defaultname: name, images, imageid } = record
  const shown = [...(images ?? []), ...(imageid ? [imageid] : [])]
  const view = {
    id,
    name,
    images: shown.map((image) => ({ image, address: vimo.modules.products.getImageUrl(image) })),
  }
  const html = render('productLightbox', () => template.products.lightbox(), view)
  vimo.layout.outContent('body', html, true)
  vimo.modules.products.loadImages($(container))
  $(link).on('click', (event) => {
    event.preventDefault()
    showFrom($(link).index(event.currentTarget))
  })
  openReady(index ?? shown.length - 1)
}

/** Opens the gallery that stands ready. */
export function openReady(index: number | string = 0): void {
  $('body').addClass('lightboxOpened')
  const links = (): JQuery => $(container).find(link)
  until(
    () => links().length,
    { every: 100, limit: 3000 },
    () => void links().eq(Number(index)).trigger('click'),
  )
}

function showFrom(index: number): void {
  const { getLocale } = vimo.functions.language
  const pictures = $(link)
    .toArray()
    .map((element) => ({ src: (element as HTMLAnchorElement).href, alt: element.querySelector('img')?.alt }))
  // A dialog keeps the keyboard to what stands in it.
  const dialog = document.querySelector<HTMLElement>('.modal.show')
  const gallery = new PhotoSwipe({
    dataSource: pictures,
    index,
    closeTitle: getLocale('system.close'),
    zoomTitle: getLocale('products.gallery.zoom'),
    arrowPrevTitle: getLocale('products.gallery.previous'),
    arrowNextTitle: getLocale('products.gallery.next'),
    appendToEl: dialog ?? document.body,
  })
  // A picture's size is known once it has come.
  gallery.on('loadComplete', ({ content }) => {
    const { data, element, index: position } = content
    if (data.width || !(element instanceof HTMLImageElement)) return
    Object.assign(data, { width: element.naturalWidth, height: element.naturalHeight })
    gallery.refreshSlideContent(position)
  })
  const close = (): void => {
    // While they open, they can't close.
    if (gallery.opener.isOpen) gallery.close()
    else gallery.on('openingAnimationEnd', () => gallery.close())
  }
  // The key closes the pictures, not the dialog below them.
  const leave = (event: KeyboardEvent): void => {
    if (event.key !== 'Escape') return
    event.stopPropagation()
    close()
  }
  addEventListener('keydown', leave, true)
  gallery.on('destroy', () => removeEventListener('keydown', leave, true))
  closeOnBack({ isOpen: () => !gallery.isDestroying, close, isOfPage: true })
  // Whatever closes the dialog closes them too: unseen, they would take the next way back for theirs.
  if (dialog) $(dialog).one('hide.bs.modal', close)
  gallery.init()
}
