import type { TemplateTree } from '../core/templates'

declare const template: TemplateTree

/** The built-in theme under a name of its own, for merchants whose style sheet brings lighter colours. */
template._themes['default-light'] = {
  name: 'default-light',
  extras: { contentWrap: false, products: { images: { beforeTitle: true } } },
  settings: {
    elements: {
      contentWrap: { classes: '' },
      Pane_Content: { classes: 'left col-xl-8 col-lg-7 col-md-9 col-xs-12' },
      Pane_Categories: { classes: '' },
      paneCategoriesWrapper: { classes: 'left col-lg-2 col-md-3 col-sm-12 col-xs-12 hidden-xs hidden-sm' },
      vimoSidebar: { classes: 'right col-xl-2 col-lg-3 hidden-xs hidden-sm hidden-md' },
    },
  },
}
