import { type Theme, template } from '../core/templates'

/** The built-in theme, from which others take what they lack. */
export const builtIn: Theme = {
  name: 'default-default',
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

// The others are scripts of their own that register themselves the same way. A site's script may change what stands here.
template._themes[builtIn.name] = structuredClone(builtIn)
