import { type ModalOptions, modal, type PanelOptions, panel } from '../layout'
import { addTemplates } from '../templates'
import { vimo } from '../vimo'

type Form = Parameters<typeof vimo.forms.builder>[0]

/** Builders take one record and return finished markup, in which Mustache tags of the template around it may stand. */
export interface Builders {
  formBuilder(form: Form): string
  /** A titled panel. The words of `cls` after the first are classes of the caller's own. */
  panel(options: PanelOptions): string
  /** A dialog that always has the button "×". Its classes are on its content block too. */
  modal(options: Omit<ModalOptions, 'size' | 'close'>): string
}

const builders: Builders = {
  formBuilder: (form) => vimo.template.formBuilder(form),
  panel: ({ header = true, title, ...options }) => panel({ ...options, header, title: header ? title : undefined }),
  modal: (options) => modal({ ...options, contentCls: options.cls }),
}

addTemplates('formBuilder', builders.formBuilder)
addTemplates('panel', builders.panel)
addTemplates('modal', builders.modal)

declare module '../templates' {
  interface TemplateTree extends Builders {}
}
