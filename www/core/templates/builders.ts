import type { FormDescription } from '../forms/description'
import { panel as anyPanel, modal as dialog, type ModalOptions, type PanelOptions } from '../layout'
import { addTemplates } from '../templates'
import { vimo } from '../vimo'

// Builders take one record and return finished markup, in which Mustache tags of the template around it may stand.

/** A titled panel. The words of `cls` after the first are classes of the caller's own. */
export const panel = ({ header = true, title, ...options }: PanelOptions): string =>
  anyPanel({ ...options, header, title: header ? title : undefined })

/** A dialog that always has the button "×". Its classes are on its content block too. */
export const modal = (options: Omit<ModalOptions, 'size' | 'close'>): string =>
  dialog({ ...options, contentCls: options.cls })

const formBuilder = (form: FormDescription): string => vimo.template.formBuilder(form)

addTemplates('formBuilder', formBuilder)
addTemplates('panel', panel)
addTemplates('modal', modal)

declare module '../templates' {
  interface TemplateTree {
    formBuilder: typeof formBuilder
    panel: typeof panel
    modal: typeof modal
  }
}
