type Parts = typeof import('./rows') &
  typeof import('./choices') &
  Pick<typeof import('../../../productBuilder/page'), 'followBuilders'>

/** What fills the parts of a product on display. It comes with the form: before, nothing on the page waits for it. */
export const parts: Partial<Parts> = {}
