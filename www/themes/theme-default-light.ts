import type { TemplateTree } from '../core/templates'

declare const template: TemplateTree

/** The built-in theme under a name of its own, for merchants whose style sheet brings lighter colours. */
template._themes['default-light'] = { ...template._themes['default-default']!, name: 'default-light' }
