// @vitest-environment node
import Mustache from 'mustache'
import { expect, test } from 'vitest'
import type { OrderRecord } from '../checkout/protocol'
import { addStage, linesIn } from './fcts'

// The ordering server loads the templates where there is no client.
const load = async (): Promise<typeof import('./template').default> => {
  // The template file sets up the global tree only where `vimo` is missing, so a client left over
  // here would change what the import gives.
  expect(globalThis).not.toHaveProperty('vimo')
  return (await import('./template')).default
}

/**
 * Each text reads as its own name in angle brackets. Mustache asks with `in` whether a name is
 * there, hence `has`; optional texts such as `lang.errormessage` thus count as given.
 */
const lang = new Proxy({}, { get: (_, name) => `<${String(name)}>`, has: () => true })
const order = {
  ...{
    lang,
    name: 'Ann & Bo',
    siteName: 'Grill',
    date: 'today',
    branch: '<b>Main</b>',
    shortID: 'abc',
    mode: 'Delivery',
  },
  ...{ due: 'now', total: '40.00' },
}

test('the server finds every template by its key, and leaves other templates in place', async () => {
  const other = {}
  // This has to stand before the first import: the file runs once and its result is kept, so the
  // later tests get this same tree.
  Object.assign(globalThis, { template: { other } })
  const tree = await load()
  expect(tree).toBe((globalThis as { template?: unknown }).template)
  expect(tree).toMatchObject({ other })
  expect(Object.entries(tree.orders).map(([group, own]) => `${group}: ${Object.keys(own).join(' ')}`)).toEqual([
    'emails: newOrderReport newOrderReportText orderConfirmation orderConfirmationText orderCanceled orderCanceledText orderFailed orderFailedText orderWarning orderWarningText',
    'tickets: posFailed',
  ])
})

test('a plain e-mail says what there is to say, without gaps and without markup of its own', async () => {
  const { emails } = (await load()).orders
  const start = ['<title>', '', '<hello> Ann & Bo,', '']
  const facts = ['<date>: today', '<branch>: <b>Main</b>']
  const rest = ['<mode>: Delivery', '<duedate>: now', '<total>: 40.00$']
  const end = ['<orderid>: abc', '<poweredBy>']
  // Split into lines, a gap shows as an empty entry. Mustache drops a line that holds nothing but
  // a section tag, so an absent value leaves no such entry.
  const write = (template: () => string, data: object): string[] => Mustache.render(template(), data).split('\n')

  const bare = [...start, '<info>', '', ...facts, ...rest, '', '\tcash', '', '<thanks> Grill.', '', '', '', ...end]
  expect(write(emails.orderConfirmationText, { ...order, payment: { media: 'cash' } })).toEqual(bare)

  // Zero counts as absent in a Mustache section, so no line for `amounts.due` is expected, while
  // the order's own `due`, its time, still has one.
  const amounts = { tip: '4.00', paidAmnt: '25.00', due: 0 }
  const payment = { media: 'card', infos: { authCode: 'A1' } }
  const full = {
    ...order,
    remark: 'No nuts & no "fish"',
    table: 'Table 7',
    carrier: 'Post Express',
    delay: '3',
    invoice: '77',
    amounts,
    payment,
    hasAttachments: true,
    appendMsg: '<i>Hi</i>',
  }
  const paid = [
    '<remark>: No nuts & no "fish"',
    '<tip>: 4.00$',
    '<paidAmnt>: 25.00$',
    '',
    '\tcard',
    '',
    'A1',
    '',
    '<hasAttachments>',
  ]
  const told = [
    ...start,
    '<info>',
    '',
    ...facts,
    '<invoice>: 77',
    ...rest,
    ...['<table>: Table 7', '<carrier>: Post Express', '<delay>: 3'],
    ...paid,
    '',
    '\t<i>Hi</i>',
    '<thanks> Grill.',
  ]
  expect(write(emails.orderConfirmationText, full)).toEqual([...told, '', '', '', ...end])

  const reasons = ['', 'Error code: ', 'Error message: ', '', '<thanks> Grill.', '', '', '', '<poweredBy>']
  const canceled = [
    ...start,
    '<info>',
    '',
    '\t\t| <errormessage> |',
    '',
    ...facts,
    '<orderid>: abc',
    ...rest,
    ...reasons,
  ]
  // The template is one section on `order`, so names are looked up in there first, `lang`
  // included. `error` lies outside and is found one level up; without code and message just their
  // labels remain.
  expect(write(emails.orderCanceledText, { order, error: {} })).toEqual(canceled)
})

test('an e-mail shows names as text and keeps the markup of those who write it', async () => {
  const { emails, tickets } = (await load()).orders
  const payment = { media: '<i>Card</i>' }
  const confirmation = Mustache.render(emails.orderConfirmation(), {
    ...order,
    amounts: { paidAmnt: '25.00', due: 0 },
    payment,
  })
  // The cell closes right after the card because the asterisk comes only with an `authCode`.
  for (const part of ['Ann &amp; Bo', '<b>Main</b>', '25.00$', '<i>Card</i></td>']) expect(confirmation).toContain(part)
  for (const part of ['dueAmnt', 'authcode', 'havecardinhand']) expect(confirmation).not.toContain(part)

  const statuses = ['received', 'sendingOrder', 'posFailed'].map((status) => ({ status }))
  const report = Mustache.render(emails.orderFailed(), { order: { ...order, statuses }, error: { code: 'posError' } })
  // The error stands among the facts above, the stages in the table below them, in the order of
  // `statuses`.
  expect(report.match(/received|sendingOrder|posFailed|posError/g)).toEqual([
    'posError',
    'received',
    'sendingOrder',
    'posFailed',
  ])
  const ticket = Mustache.render(tickets.posFailed(), { lang, user: { firstname: '<b>Ann', lastname: 'Lee' } })
  expect(ticket).toContain('&lt;b&gt;Ann Lee')
})

test('an e-mail says what the order comes to, line by line: one total, of which the tip is a part', async () => {
  const { emails } = (await load()).orders
  // `total` is without the tip: 20 - 2 + 3 = 21, and 0.90 of tax makes 21.90. The tip of 4.00
  // brings it to 25.90, and 10 paid leave 15.90 due.
  const amounts = {
    ...{ subTotal: 20, discounts: 2, fees: { Delivery: 3 }, tip: '4.00', total: 21.9, amntPaid: 10 },
    taxes: [{ code: 'GST', ratetext: '5%', amount: 0.9 }],
  }
  // Instead of a text, `read` gives the last name but one of the path, with which the expected
  // lines begin.
  const lines = linesIn({ amounts } as OrderRecord, (path) => path.split('.').at(-2)!)
  const data = { ...order, amounts, payment: {}, lines }
  const plain = Mustache.render(emails.orderConfirmationText(), data).split('\n')
  expect(plain.filter((one) => one.endsWith('$'))).toEqual([
    ...['subtotal 20.00$', 'delivery 3.00$', 'discountTotal -2.00$', 'subtotal 21.00$', 'taxs (5%): 0.90$'],
    ...['tip 4.00$', 'total 25.90$', 'paid 10.00$', 'due 15.90$'],
  ])
  for (const template of [emails.orderConfirmation, emails.newOrderReport]) {
    // The price attribute holds the amount without a dollar sign, so each line counts once. The
    // 40.00 of `data.total` would turn up too if the lines did not hide it.
    const amountsIn = Mustache.render(template(), data).match(/[\d.]+\$/g)
    expect(amountsIn).toEqual(lines.map(({ amount }) => `${amount}$`))
  }
  // Those of an order that came to nothing name its total alone.
  for (const template of [emails.orderCanceled, emails.orderCanceledText, emails.orderFailed])
    expect(Mustache.render(template(), { ...data, order }).match(/[\d.]+\$/g)).toEqual(['40.00$'])
})

test('the newest stage of an order comes first, in whatever order and however often they arrive', () => {
  const order = {} as OrderRecord
  const [ready, out, delivered] = ['ready', 'outForDelivery', 'delivered'].map((status, hour) => ({
    status,
    date: `2027-01-01T1${hour}`,
  }))
  // `out` arrives twice with the same status and date and replaces its former entry, so four calls
  // leave three stages.
  for (const stage of [out!, delivered!, ready!, out!]) addStage(order, stage)
  expect(order.extendedStatuses).toEqual([delivered, out, ready])
})
