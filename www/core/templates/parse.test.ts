/*
 * Compares the project's own template engine with the Mustache library: both fill the same text
 * from one record, and the results must be identical, blanks and escapes included. Sections that
 * are badly closed are checked on their own.
 */
import Mustache from 'mustache'
import { expect, test } from 'vitest'
import { compile } from '../templates'

const view = {
  name: '<b>Tom</b>',
  zero: 0,
  items: [{ id: 1, inner: { deep: 'a' } }, { id: 2 }],
  none: [],
  person: { name: 'Ann', empty: '' },
  empty: 'full',
  shut: false,
  yes: true,
  // `this` is the record in which the tag stands, not the one that holds the function: inside
  // `person` it gives 'Hi Ann'.
  greeting(this: { name: string }) {
    return `Hi ${this.name}`
  },
  // Gets the unfilled text of its section and fills it itself: 'hi {{person.name}}' becomes 'HI
  // ANN'.
  loud: () => (text: string, render: (text: string) => string) => render(text).toUpperCase(),
}

test.each([
  '',
  'plain { text } with }} braces',
  '{{name}} {{{name}}} {{& name }} {{{ name }}}{{missing}}|{{zero}}',
  '<ul>\n  {{#items}}\n  <li data-id="{{id}}">{{inner.deep}}{{name}}</li>\n  {{/items}}\n</ul>\n',
  '{{#none}}x{{/none}}{{^none}}nothing{{/none}}{{#person}}{{name}}{{^zero}}-{{/zero}}{{/person}}',
  'a {{! a remark }}b\n  {{! a line }}\nc\n\n {{#person}}{{/person}} \nd',
  '{{#items}}{{.}}{{#inner}}{{deep}}{{/inner}},{{/items}} {{#items.length}}{{items.length}}{{/items.length}}',
  '{{#loud}}hi {{person.name}}{{/loud}}\n{{#loud}}<i>{{name}}</i>{{/loud}}\n',
  '{{ #items }}{{ id }}{{ {name}}}{{ &name }}{{ ! a remark }}{{ ^inner }}-{{ /inner }}{{ /items }}\n  {{ #none }}\nx\n  {{ /none }}\n',
  '{{=<% %>=}}<% name %> {{name}}\n  <%#items%>  <%! a remark %>\n<%id%>\n<%/items%>\n<%={{ }}=%>{{name}}',
  '{{#items}}{{person.name}}{{inner.other}}{{#inner}}{{id}}{{items.length}}{{/inner}}{{> row}}{{/items}}',
  '{{#shut}}x{{/shut}}{{#person}}{{shut}}{{empty}}{{#empty}}x{{/empty}}{{greeting}}{{/person}}{{#zero}}x{{/zero}}{{#yes}}{{name}}{{/yes}}',
])('a template says what the library makes of it: %j', (text) => {
  expect(compile(text)(view)).toBe(Mustache.render(text, view))
})

test('a section that isn’t closed is told', () => {
  // Never closed, never opened, and closed in the wrong order. The quote mark is the one around
  // the section's name in the message.
  for (const text of ['{{#a}}', '{{/a}}', '{{#a}}{{#b}}{{/a}}{{/b}}']) expect(() => compile(text)({})).toThrow('"')
})
