import jquery from 'jquery/slim'

/** What functions of the page take: an element, a set of elements or a selector. */
export type Target = string | Element | JQuery

/** The DOM library, also a global for themes and merchants' scripts. */
export const $: JQueryStatic = jquery
Object.assign(globalThis, { $, jQuery: $ })
