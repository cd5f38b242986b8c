/*
 * Adds one entry to the global table of themes as the script loads; it holds only layout flags and
 * the classes of the page's areas.
 */
import type { TemplateTree } from '../core/templates'

/**
 * A declaration only: the global must exist before this script runs.
 */
declare const template: TemplateTree

/** The categories in a bar above the content, the cart beside it. */
template._themes['default-horizontalMenu'] = {
  name: 'default-horizontalMenu',
  extras: { contentWrap: true, products: { images: { beforeTitle: false } }, catsAboveAll: true },
  settings: {
    elements: {
      contentWrap: { classes: 'row' },
      Pane_Content: { classes: 'col-lg-9 col-md-9 col-xs-12' },
      Pane_Categories: { classes: 'col-md-12 hidden-sm hidden-xs left' },
      paneCategoriesWrapper: { classes: 'left col-lg-2 col-md-3 col-sm-12 col-xs-12 hidden-xs hidden-sm' },
      vimoSidebar: { classes: 'col-lg-3 col-md-3 col-xs-12 hidden-xs hidden-sm right' },
    },
  },
}
