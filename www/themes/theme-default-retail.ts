import type { TemplateTree } from '../core/templates'

declare const template: TemplateTree

/** For shops: the content takes the whole width, and the cart opens from a floating button. */
template._themes['default-retail'] = {
  name: 'default-retail',
  extras: { contentWrap: true, products: { images: { beforeTitle: false } }, catsAboveAll: true },
  settings: {
    elements: {
      contentWrap: { classes: 'row' },
      Pane_Content: { classes: 'col-xs-12' },
      Pane_Categories: { classes: 'col-md-12 hidden-sm hidden-xs left' },
      paneCategoriesWrapper: { classes: 'left col-lg-2 col-md-3 col-sm-12 col-xs-12 hidden-xs hidden-sm' },
      vimoSidebar: { classes: 'hidden right' },
      floatCart: { always: true },
    },
  },
}
