import { $, type Target } from './dom'
import type { FormDescription } from './forms/description'
import { classes } from './markup'
import { attachWidgets, offerKeyboard } from './ui/attachWidgets'
import { vimo } from './vimo'

/** Where HTML goes: in place of the content, before it ("p"), in place of the element itself, or after the content. */
export type InsertionMode = false | 'p' | 'prepend' | 'replaceWith' | 1 | true

export interface ModalOptions {
  id: string
  cls?: string
  /** Classes of the block that holds header, body and footer. */
  contentCls?: string
  /** Further attribute text, begun with a blank. */
  attr?: string
  /** Width of the dialog: "sm", "lg", "xl". */
  size?: string
  title?: string
  body?: string
  /** The button "×" in the header. */
  close?: boolean
  footer?: boolean
  /** A dismissing button at the start of the footer. */
  closeBtn?: { label: string; attr?: string }
  /** Further buttons of the footer. */
  btns?: string
}

export interface PanelOptions {
  /** Variant: the word after "panel-". */
  cls?: string
  attr?: string
  id?: string
  /** A heading is wanted; a text is its whole content. */
  header?: boolean | string
  title?: string
  body?: string
  footer?: string
}

interface PortletOptions {
  cls?: string
  sortable?: boolean
  attr?: string
  id?: string
  caption?: boolean
  icon?: string
  title?: string
  tools?: string
  actions?: string
  toolbar?: string
  body?: string
}

interface TabSet {
  tabs: Tab[]
  tabsCfg?: { type?: string; cls?: string }
  /** Numbered steps. */
  isWizard?: boolean
}
interface Tab {
  id: string
  locale: string
  icon?: string
  a?: { cls?: string }
  content?: { type: 'form'; form: FormDescription } | { type?: undefined; data?: string }
}

/**
 * The one way HTML enters the page. What it inserts gets its form behaviours, its texts in the current language and
 * its widgets; what stood there before is left alone.
 */
export function outContent(element: Target, html: string, mode?: InsertionMode): void {
  const target = $(element as JQuery)
  const fragment = insert(target, html, mode)
  target.attr('data-loaded', 'true')
  vimo.forms.bindFields.all(fragment)
  vimo.functions.language.parseLocales(fragment)
  attachWidgets(fragment)
  offerKeyboard(fragment)
}

/** The browser's own parser is several times as fast as the library's, which looks after scripts. */
function nodesOf(html: string): Node[] {
  if (/<script/i.test(html)) return $.parseHTML(html, document, true)
  const holder = document.createElement('template')
  holder.innerHTML = html
  return [...holder.content.childNodes]
}

function insert(target: JQuery, html: string, mode?: InsertionMode): JQuery {
  if (!mode) return target.html(html)
  const made = $(nodesOf(html) as HTMLElement[])
  const placed =
    mode === 'replaceWith'
      ? made.replaceAll(target)
      : mode === 'p' || mode === 'prepend'
        ? made.prependTo(target)
        : made.appendTo(target)
  return placed.filter((_, node) => node.nodeType === Node.ELEMENT_NODE)
}

export function modal(options: ModalOptions): string {
  const { id, cls, contentCls, attr = '', size, title = '', body = '' } = options
  const { close = true, footer = true, closeBtn, btns = '' } = options
  return /* html */ `
<div id="${id}"${attr} class="${classes('modal fade vimoModal', cls, 'clearfix')}" tabindex="-1" role="dialog" aria-labelledby="${id}Label" aria-hidden="true">
  <div class="${classes('modal-dialog vimoModalDialog', size && `modal-${size}`)}">
    <div class="${classes('modal-content', contentCls, 'clearfix')}">
      <div class="modal-header vimoModalHeader">
        ${close ? closeButton('modal') : ''}
        <h3 class="modal-title" id="${id}Label">${title}</h3>
      </div>
      <div class="modal-body vimoModalBody clearfix">${body}</div>
      ${footer ? `<div class="modal-footer vimoModalFooter clearfix">${closeBtn ? dismissButton(closeBtn) : ''}${btns}</div>` : ''}
    </div>
  </div>
</div>`
}

/** The button "×" that dismisses the dialog or alert around it. */
export const closeButton = (what: 'modal' | 'alert' | 'toast'): string =>
  `<button type="button" class="close" data-bs-dismiss="${what}"><span aria-hidden="true">&times;</span><span class="sr-only" vimo-lang="system.close">Close</span></button>`

const dismissButton = ({ label, attr = '' }: NonNullable<ModalOptions['closeBtn']>): string =>
  `<button type="button" class="btn btn-default closeBtn" data-bs-dismiss="modal"${attr}>${label}</button>`

export function panel({ cls, attr, id, header = true, title, body = '', footer }: PanelOptions): string {
  const heading =
    typeof header === 'string'
      ? header
      : title
        ? `<h3 aria-level="2" class="panel-title clearfix vimoPanelTitle">${title}</h3>`
        : ''
  return /* html */ `
<div${id ? ` id="${id}"` : ''} class="${classes('panel', cls && `panel-${cls}`, 'clearfix vimoPanel')}"${attr ? ` ${attr}` : ''}>
  ${header || title ? `<div class="panel-heading clearfix vimoPanelHeading">${heading}</div>` : ''}
  <div class="panel-body vimoPanelBody">${body}</div>
  ${footer ? `<div class="panel-footer vimoPanelFooter">${footer}</div>` : ''}
</div>`
}

function portlet(options: PortletOptions): string {
  const { cls, sortable, attr, id, caption = true, icon, title = '', tools, actions, toolbar = '', body = '' } = options
  return /* html */ `
<div${id ? ` id="${id}"` : ''} class="${classes('portlet', cls, sortable && 'portlet-sortable', 'clearfix')}"${attr ? ` ${attr}` : ''}>
  <div class="portlet-title clearfix">
    <div${caption ? ' class="caption"' : ''}><i class="${icon ?? ''}" aria-hidden="true"></i> ${title}</div>
    ${tools ? `<div class="tools">${tools}</div>` : ''}
    ${actions ? `<div class="actions">${actions}</div>` : ''}
  </div>
  <div class="portlet-body clearfix">${toolbar}${body}</div>
</div>`
}

/** The Mustache text of the danger alert: `title` is a locale path, `text` HTML. */
const alerts = {
  danger: (): string => /* html */ `
<div class="alert alert-danger{{cls}}" role="alert">
  {{^nodismiss}}${closeButton('alert')}{{/nodismiss}}
  {{#title}}<h4><i class="fa fa-warning" aria-hidden="true"></i> <span vimo-lang="{{title}}"></span></h4>{{/title}}
  {{^title}}<i class="fa fa-warning" aria-hidden="true"></i> {{/title}}{{{text}}}
</div>`,
}

/** Builds a tab set: inserted into the element when one is given, else returned. A failure is returned as a text. */
export function tabs(set: TabSet, element?: Target, mode?: InsertionMode): string | undefined {
  try {
    const html = `${tabList(set)}<div class="tab-content">${set.tabs.map(tabPane).join('')}</div>`
    if (!element) return html
    outContent(element, html, mode)
    return undefined
  } catch (error) {
    return `error rendering tabs: ${(error as Error).message}`
  }
}

function tabList({ tabs, tabsCfg, isWizard }: TabSet): string {
  const items = tabs.map(({ id, locale, icon, a }, index) => {
    const first = index === 0
    const label = `<span vimo-lang="${locale}"></span>`
    const content = isWizard
      ? `<span class="number"> ${index + 1} </span><span class="desc"><i class="fa fa-check" aria-hidden="true"></i> ${label}</span>`
      : `${icon ? `<i class="fa fa-${icon}" aria-hidden="true"></i> ` : ''}${label}`
    return /* html */ `
<li role="presentation" class="${classes(`tab_${id}`, first && 'active')}">
  <a href="#${id}" role="tab" data-toggle="tab" aria-controls="${id}" aria-selected="${first}"${a?.cls ? ` class="${a.cls}"` : ''}>${content}</a>
</li>`
  })
  return `<ul class="${classes('nav', `nav-${tabsCfg?.type ?? 'tabs'}`, tabsCfg?.cls)}" role="tablist">${items.join('')}</ul>`
}

function tabPane({ id, content }: Tab, index: number): string {
  const inner = content?.type === 'form' ? vimo.forms.builder(content.form) : (content?.data ?? '')
  return `<div role="tabpanel" class="${classes('tab-pane', index === 0 && 'active')}" id="${id}">${inner}</div>`
}

/** The width class of the window, by the same limits as the style sheet: with large letters it counts as smaller. */
export function getWindowSize(): 'xs' | 'sm' | 'md' | 'lg' {
  const has = (width: number): boolean => matchMedia(`(min-width: ${width / 16}em)`).matches
  return has(1200) ? 'lg' : has(992) ? 'md' : has(768) ? 'sm' : 'xs'
}

/** Lets the content pane reach down to the footer. */
function setContentHeight(): void {
  const top = $('#DynamicContent').get(0)?.getBoundingClientRect().top ?? 0
  const footer = $('#Footer').outerHeight() ?? 0
  $('#Pane-Content').css('min-height', Math.max(0, innerHeight - top - scrollY - footer - 15))
}

const members = {
  outContent,
  modal,
  panel,
  portlet,
  alerts,
  tabs,
  getWindowSize,
  setContentHeight,
}
type Members = typeof members
Object.assign(vimo.layout, members)
vimo.functions.getSize = () => vimo.layout.getWindowSize()

declare module './vimo' {
  interface Functions {
    /** The size class of the window. */
    getSize: typeof getWindowSize
  }
  interface Layout extends Members {}
}
