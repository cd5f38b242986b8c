/*
 * Describes a form as plain data and produces the markup, styles and script that show it in the
 * browser. fieldsPage writes the source of the script function into the page and calls it on load
 * with the description as JSON text. There the function waits for the client's data, lets the
 * client's own builder make the form, and connects the language buttons, the submission and the
 * e-mail check. The styles hide whatever else stands directly in the body, except dialogs, their
 * backdrops and date popups.
 */
import type { FieldDescription, FormDescription } from '../www/core/forms/description'

/**
 * The text goes into the markup as it stands, so a less-than sign in it would be read as the start
 * of a tag.
 */
const heading = (text: string): FieldDescription => ({
  type: 'message',
  nolabel: true,
  content: `<h3>${text}</h3>`,
})

/** One field of every type. */
const everyField: FormDescription = {
  id: 'everyField',
  note: 'Every type of field of the form toolkit.',
  fieldsets: [
    {
      fields: [
        heading('Texts'),
        { type: 'hidden', name: 'demo.hidden', value: '1' },
        [
          { type: 'text', name: 'demo.firstname', label: 'First name', required: true, col: 'col-xs-6' },
          { type: 'text', name: 'demo.lastname', label: 'Last name', required: true, col: 'col-xs-6' },
        ],
        { type: 'email', name: 'demo.email', label: 'Email', required: true },
        { type: 'phone', name: 'demo.phone', label: 'Phone' },
        { type: 'mobile', name: 'demo.mobile', label: 'Mobile' },
        { type: 'text', mask: 'phonext', name: 'demo.work', label: 'Phone with extension' },
        {
          type: 'password',
          name: 'demo.password',
          label: 'Password',
          required: true,
          minLength: 6,
          strengthInfo: { cls: 'strength' },
        },
        { type: 'text', name: 'demo.alone', nolabel: true, attr: 'placeholder="Without a label"', icon: 'search' },
        { type: 'text', name: 'demo.promo', label: 'Upper case', attr: 'caps="true"', autocomplete: false },
      ],
    },
    {
      fields: [
        heading('Address'),
        { type: 'select', name: 'address.country', label: 'Country', values: 'vimo.datas.countries', value: 'CA' },
        {
          type: 'select',
          name: 'address.state',
          label: 'Province or state',
          required: true,
          beforeOptions: '<option value="SELECT" disabled>Choose</option>',
          values: 'vimo.datas.states',
          value: 'QC',
        },
        { type: 'text', mask: 'postalcode', name: 'address.zipcode', label: 'Postal code', required: true },
      ],
    },
    {
      fields: [
        heading('Payment'),
        { type: 'money', name: 'demo.tip', label: 'Amount', value: '1234.5' },
        { type: 'creditcard', name: 'demo.ccnumber', label: 'Card number' },
        { type: 'text', mask: 'ccexp', name: 'demo.ccexp', label: 'Expiry (MM/YYYY)' },
        { type: 'cvv', name: 'demo.cvv', label: 'Security code' },
        { type: 'rfid', name: 'demo.tag', label: 'Tag' },
        { type: 'text', mask: 'int', name: 'demo.points', label: 'Digits only' },
        { type: 'number', name: 'demo.count', label: 'Number', value: 3 },
      ],
    },
    {
      fields: [
        heading('Choices'),
        {
          type: 'yesno',
          name: 'demo.optin',
          label: 'Yes or no',
          value: '1',
          values: [
            { value: '1', label: 'system.yes', showWhenTrue: '#optinNote' },
            { value: '0', label: 'system.no', hideWhenTrue: '#optinNote' },
          ],
        },
        { type: 'message', label: ' ', content: '<span id="optinNote">Shown for yes.</span>' },
        {
          type: 'selectbtns',
          name: 'demo.kind',
          label: 'One of several',
          required: true,
          values: ['Delivery', 'Carryout', 'Inhouse'].map((mode) => ({
            value: mode,
            label: `system.fields.mode.${mode}`,
          })),
        },
        {
          type: 'tagsBtns',
          name: 'demo.tags',
          label: 'Tags',
          values: [
            { name: 'spicy', label: 'Spicy', selected: true },
            { name: 'vegan', label: 'Vegan' },
            { name: 'nuts', label: 'Nuts' },
          ],
        },
        { type: 'checkbox', name: 'demo.box', label: 'Check box', value: '1' },
        { type: 'timespan', name: 'demo.delay', label: 'Time span', minval: 5, maxval: 30, interval: 5, value: 15 },
        { type: 'color', name: 'demo.color', label: 'Colour', value: '#c2410c' },
        { type: 'date', name: 'demo.from', label: 'From', greaterThan: 'today', lowerThan: '#demo-until' },
        { type: 'date', name: 'demo.until', label: 'Until', greaterThan: '#demo-from', lowerThan: '+30' },
        { type: 'datetime', name: 'demo.due', label: 'Date and time', greaterThan: 'now' },
        { type: 'textarea', name: 'demo.memo', label: 'Memo' },
        { type: 'url', name: 'demo.site', label: 'Web address' },
        { type: 'hror', nolabel: true },
        { type: 'label', nolabel: true, locale: 'system.close' },
        { type: 'hr', nolabel: true },
        {
          type: 'table',
          nolabel: true,
          cols: [{ locale: 'system.yes' }, { locale: 'system.no' }],
          rows: [
            {
              cols: [
                { type: 'text', name: 'demo.rows.0.name', value: 'Row 1' },
                { type: 'number', name: 'demo.rows.0.qty', value: 1 },
              ],
            },
          ],
        },
        {
          type: 'availability',
          nolabel: true,
          cols: ['S', 'M', 'T', 'W', 'T', 'F', 'S'],
          rows: [
            {
              label: 'system.fields.mode.Delivery',
              name: 'demo.days',
              gName: 'demo.open',
              general: '1',
              values: '0111110'.split(''),
            },
          ],
        },
      ],
    },
  ],
  button: { label: 'forms.wizard.submit', icon: { cls: 'check' } },
}

/** Runs in the page: the form stands in front of the client, which starts as always. */
const script = (description: string): void => {
  // This function travels as source text, so it can use only its parameter, its own locals and
  // what the browser offers; an import or constant of this module wouldn't exist there. vimo is
  // read once, so the client must have set it before the load event calls this.
  const { vimo } = window
  const wait = (): void => {
    // The selects name vimo.datas.countries and vimo.datas.states as their values, so the form
    // isn't built before these are there. Anything still missing leads to another try in 100 ms,
    // and the return ends this one.
    if (!vimo?.datas?.countries || !vimo.datas.states?.US || !vimo.datas.locales) return void setTimeout(wait, 100)
    const page = document.createElement('main')
    // The styles in fieldsPage spare the element with this id; under another one the form would be
    // hidden with the rest of the body.
    page.id = 'fieldsPage'
    // The element joins the document before it is filled, since the form, the output and the
    // e-mail field are later looked up by selector from the document.
    document.body.append(page)
    const languages = ['en_CA', 'fr_CA']
      .map((code) => `<button type="button" class="btn btn-default" data-language="${code}">${code}</button>`)
      .join(' ')
    // The description was turned into JSON twice: once as data, and once more as a string literal
    // for the script. The script's own parsing undoes the second, and JSON.parse the first.
    // Less-than signs are escaped on the way, so that no closing tag in a field's content can end
    // the script element early.
    vimo.layout.outContent(
      page,
      `<p>${languages}</p>${vimo.forms.builder(JSON.parse(description))}<pre id="sent"></pre>`,
    )
    // The buttons exist only once outContent has placed the markup, so the handlers can't be
    // attached sooner. Each button carries its language code in its data attribute.
    for (const button of page.querySelectorAll<HTMLElement>('[data-language]'))
      button.onclick = () => vimo.functions.language.change(button.dataset.language!)
    // The selector repeats the id in the form's description; changing one means changing the
    // other.
    vimo.forms.onSubmit('#everyField', {
      submit: (_form, record) => {
        // Shows the record in the page, indented by two spaces. As textContent, markup typed into
        // a field appears as characters and isn't interpreted.
        document.querySelector('#sent')!.textContent = JSON.stringify(record, null, 2)
      },
    })
    // The name must match a field in the description, or this is null and the next line throws.
    const email = document.querySelector<HTMLInputElement>('[name="demo.email"]')!
    // The change event comes when an edit is finished, so the check doesn't run at every key.
    email.addEventListener('change', () => vimo.functions.emailCheck.check({ field: email }))
  }
  // The first try is immediate, so there is no delay when the data is already there.
  wait()
}

/** A page with every type of field, to look at and to test. */
export const fieldsPage = (): string => `
    <style>
      body > :not(#fieldsPage, .modal, .modal-backdrop, .datePopup) { display: none !important }
      body { overflow: auto !important }
      #fieldsPage { max-width: 60rem; margin: 0 auto; padding: 1rem }
    </style>
    <script>addEventListener('load', () => (${script})(${JSON.stringify(JSON.stringify(everyField)).replaceAll('<', '\\u003c')}))</script>`

/**
 * Types only: the import vanishes when types are stripped, so this module doesn't load the client.
 * The property is optional because window has no vimo until the client sets it, which is why the
 * script checks for it.
 */
declare global {
  interface Window {
    vimo?: typeof import('../www/core/vimo').vimo
  }
}
