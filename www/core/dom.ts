import jquery from 'jquery/slim'

/** The DOM library, also a global for themes and merchants' scripts. */
export const $: JQueryStatic = jquery
Object.assign(globalThis, { $, jQuery: $ })
