type Parts = typeof import('../../../customise/form/fillRows') &
  typeof import('../../../customise/form/fillChoices') &
  Pick<typeof import('../../../customise/builder/page'), 'followBuilders'>

/** What fills the parts of a product on display. It comes with the form: before, nothing on the page waits for it. */
export const parts: Partial<Parts> = {}
