// The e-mails about an order. The ordering server fills and sends them: nothing here may need the client. `lang` holds the
// texts of orders.emails.{{name of the template}}, by their names there; `lines` what the order comes to, from `linesIn`.

const ink = '#231f1c'
const soft = '#655d56'
const line = '1px solid #e6e1db'
const font = 'font-family:Figtree,-apple-system,Segoe UI,Roboto,Helvetica,Arial,sans-serif'

/** A part that shows when its value is there. */
const when = (value: string, content: string): string => `{{#${value}}}${content}{{/${value}}}`

const unlessLines = (content: string): string => `{{^lines}}${content}{{/lines}}`

/** Mail programs know tables and the styles of single elements, and little else. */
const letter = (title: string, rows: string, below: string): string => /* html */ `
<table width="500" cellpadding="0" cellspacing="0" border="0" style="width:500px;max-width:100%;border-collapse:collapse;${font};font-size:15px;line-height:1.5;color:${ink};background:#fff">
  <tr>
    <td width="200" height="150" align="center" valign="middle">{{#logo}}<img src="{{logo}}" alt="{{siteName}}" style="width:100%;max-width:180px;border:0">{{/logo}}</td>
    <td style="padding:0 12px"><h1 style="margin:0;font-size:24px;line-height:1.2">${title}</h1></td>
  </tr>
  ${rows}
</table>
<div style="max-width:500px;${font};font-size:15px;line-height:1.5;color:${ink}">${below}</div>`

/** A paragraph across both columns. */
const wide = (content: string): string => `<tr><td colspan="2" style="padding:16px 12px">${content}</td></tr>`

const row = (label: string, value: string, colon = ':'): string => /* html */ `
  <tr>
    <td width="200" valign="top" style="padding:8px 12px;border-top:${line};color:${soft}">${label}${colon}</td>
    <td valign="top" style="padding:8px 12px;border-top:${line};font-weight:600">${value}</td>
  </tr>`

const quote = (content: string): string =>
  `<blockquote style="margin:16px 0 0;padding:8px 12px;border-left:3px solid #e6e1db;color:${soft}">${content}</blockquote>`
const small = (content: string): string => `<small style="font-size:12px;color:${soft}">${content}</small>`
const poweredBy = `<br><br><br><br>${small('{{lang.poweredBy}}')}`
const greeting = '{{lang.hello}} {{name}},<br><br>'

/** What the customer has written to the quotation that he has ordered. */
const remark = (label: string): string =>
  when('remark', row(label, '<span style="white-space:pre-line">{{remark}}</span>'))

/** The facts that every e-mail but the confirmation has in common. */
const facts = (afterBranch = ''): string => /* html */ `
  ${row('{{lang.date}}', '{{date}}')}
  ${row('{{lang.branch}}', '{{{branch}}}')}
  ${afterBranch}
  ${when('invoice', row('{{lang.invoice}}', '{{invoice}}'))}
  ${row('{{lang.mode}}', '{{mode}}')}
  ${when('due', row('{{lang.duedate}}', '{{due}}'))}`
const total = row('{{lang.total}}', '{{total}}$')

/** What the order comes to, line by line. Where nobody tells the lines, the single amounts stand there. */
const amounts = /* html */ `
  ${when(
    'lines',
    row(
      '<span vimo-lang="{{label}}">{{text}}</span>{{#rate}} ({{rate}}):{{/rate}}',
      '{{sign}}<span vimo-lang-price="{{amount}}">{{amount}}$</span>',
      '',
    ),
  )}
  ${unlessLines(/* html */ `
  ${when('amounts.paidAmnt', row('{{lang.paidAmnt}}', '{{amounts.paidAmnt}}$'))}
  ${when('amounts.due', row('{{lang.dueAmnt}}', '{{amounts.due}}$'))}`)}`

/** The store has got an order. */
const newOrderReport = (): string =>
  letter(
    '{{lang.title}}',
    /* html */ `
  ${wide(`${greeting}{{lang.info}}{{siteName}}.`)}
  ${facts()}
  ${unlessLines(total)}
  ${remark('{{lang.remark}}')}
  ${amounts}
  ${wide(`${when('hasAttachments', '<br>{{lang.hasAttachments}}<br><br>')}{{lang.thanks}}.`)}`,
    `${small('{{lang.orderid}}: {{shortID}}')}<br>${small('{{lang.poweredBy}}')}`,
  )

/**
 * The customer's order has arrived. The client shows this e-mail too: its labels follow the language of whoever reads it, and
 * are those of `lang` where nobody renders them.
 */
function orderConfirmation(): string {
  const label = (name: string): string =>
    `<span vimo-lang="orders.emails.orderConfirmation.${name}">{{lang.${name}}}</span>`
  return letter(
    label('title'),
    /* html */ `
  ${wide(`${label('hello')} {{name}},<br><br>${label('info')}.`)}
  ${row(label('date'), '{{date}}')}
  ${when('branch', row(label('branch'), '{{{branch}}}'))}
  ${when('invoice', row(label('invoice'), '{{invoice}}'))}
  ${when('mode', row(label('mode'), '<span vimo-lang="orders.emails.orderConfirmation.modes.{{mode}}">{{mode}}</span>'))}
  ${when('due', row(label('duedate'), '{{due}}'))}
  ${remark(label('remark'))}
  ${when('table', row(label('table'), '{{table}}'))}
  ${when('carrier', row(label('carrier'), '{{carrier}}'))}
  ${when('delay', row(label('delay'), '{{delay}}'))}
  ${unlessLines(row(label('total'), '<span vimo-lang-price="{{total}}">{{total}}$</span>') + when('amounts.tip', row(label('tip'), '{{amounts.tip}}$')))}
  ${amounts}
  ${when('payment.media', row(label('payment.label'), `{{{payment.media}}}${when('payment.infos.authCode', '*')}`))}
  ${when('payment.infos.authCode', row(label('payment.authcode'), '{{payment.infos.authCode}}'))}
  ${wide(/* html */ `${when('hasAttachments', `<br>${label('hasAttachments')}<br><br>`)}
    ${when('appendMsg', '<div style="margin-bottom:16px">{{{appendMsg}}}</div>')}
    ${when('payment.infos.authCode', quote(`* ${label('payment.havecardinhand')}`))}
    <p style="margin:16px 0 0">${label('thanks')} {{siteName}}.</p>`)}`,
    `${small(`${label('orderid')}: {{shortID}}`)}<br>${small('{{lang.poweredBy}}')}`,
  )
}

const orderCanceled = (): string =>
  when(
    'order',
    letter(
      '{{lang.title}}',
      /* html */ `
  ${wide(`${greeting}{{lang.info}}${when('lang.errormessage', quote('{{{lang.errormessage}}}'))}`)}
  ${facts(row('{{lang.orderid}}', '{{shortID}}'))}
  ${total}
  ${row('Error code', '{{error.code}}&nbsp;')}
  ${row('Error message', '{{error.message}}&nbsp;')}`,
      `<p style="margin:16px 12px 0">{{lang.thanks}} {{siteName}}.</p>${poweredBy}`,
    ),
  )

/** For whoever looks after the site: what went wrong with an order, and every step that it has taken. */
function report(kind: 'error' | 'warning', name: string): string {
  const cells = (tag: string, contents: string[]): string =>
    `<tr>${contents.map((content) => `<${tag} align="left" valign="top" style="padding:4px 8px;border:${line}">${content}</${tag}>`).join('')}</tr>`
  return when(
    'order',
    letter(
      '{{lang.title}}',
      /* html */ `
  ${wide(`${greeting}{{lang.info}}.`)}
  ${facts(row('{{lang.orderid}}', '{{shortID}}'))}
  ${total}
  ${row(`${name} code`, `{{${kind}.code}}&nbsp;`)}
  ${row(`${name} message`, `{{${kind}.message}}&nbsp;`)}`,
      /* html */ `
<p style="margin:16px 12px 0">{{lang.thanks}}.</p>
<h2 style="margin:24px 0 8px;font-size:18px">{{lang.statusHistory}}</h2>
<table border="1" cellpadding="0" cellspacing="0" style="border-collapse:collapse;border:${line};font-size:13px">
  ${cells('th', ['Date', 'Status', 'Code', 'Message', 'Runtime'])}
  {{#statuses}}${cells(
    'td',
    ['date', 'status', 'code', 'message', 'runtime'].map((field) => `{{${field}}}&nbsp;`),
  )}{{/statuses}}
</table>${poweredBy}`,
    ),
  )
}

// What follows is plain text: nothing is escaped, and a line that lacks its value leaves no gap.

const text = (...lines: string[]): string => lines.join('\n')
/** Lines that stand there when their value does. */
const lineWhen = (value: string, ...lines: string[]): string => text(`{{#${value}}}`, ...lines, `{{/${value}}}`)

const textUnlessLines = (...lines: string[]): string => text('{{^lines}}', ...lines, '{{/lines}}')

const factLines = (afterBranch: string[] = []): string =>
  text(
    '{{{lang.date}}}: {{{date}}}',
    '{{{lang.branch}}}: {{{branch}}}',
    ...afterBranch,
    lineWhen('invoice', '{{{lang.invoice}}}: {{{invoice}}}'),
    '{{{lang.mode}}}: {{{mode}}}',
    lineWhen('due', '{{{lang.duedate}}}: {{{due}}}'),
  )
const totalLine = '{{{lang.total}}}: {{{total}}}$'
const paymentLines = text(
  lineWhen('remark', '{{{lang.remark}}}: {{{remark}}}'),
  lineWhen('lines', '{{{text}}}{{#rate}} ({{{rate}}}):{{/rate}} {{sign}}{{amount}}$'),
  textUnlessLines(
    lineWhen('amounts.tip', '{{{lang.tip}}}: {{{amounts.tip}}}$'),
    lineWhen('amounts.paidAmnt', '{{{lang.paidAmnt}}}: {{{amounts.paidAmnt}}}$'),
    lineWhen('amounts.due', '{{{lang.dueAmnt}}}: {{{amounts.due}}}$'),
  ),
  '',
  '\t{{{payment.media}}}',
  '',
  lineWhen('payment.infos.authCode', '{{{payment.infos.authCode}}}'),
  lineWhen('hasAttachments', '', '{{{lang.hasAttachments}}}'),
)
const opening = text('{{{lang.title}}}', '', '{{{lang.hello}}} {{{name}}},', '')
const closing = text('{{{lang.orderid}}}: {{{shortID}}}', '{{{lang.poweredBy}}}')

const newOrderReportText = (): string =>
  text(
    opening,
    '{{{lang.info}}}{{{siteName}}}.',
    '',
    factLines(),
    textUnlessLines(totalLine),
    paymentLines,
    '',
    '',
    '',
    '',
    closing,
  )

const orderConfirmationText = (): string =>
  text(
    opening,
    '{{{lang.info}}}',
    '',
    factLines(),
    textUnlessLines(totalLine),
    lineWhen('table', '{{{lang.table}}}: {{{table}}}'),
    lineWhen('carrier', '{{{lang.carrier}}}: {{{carrier}}}'),
    lineWhen('delay', '{{{lang.delay}}}: {{{delay}}}'),
    paymentLines,
    lineWhen('appendMsg', '', '\t{{{appendMsg}}}'),
    '{{{lang.thanks}}} {{{siteName}}}.',
    '',
    '',
    '',
    closing,
  )

const orderCanceledText = (): string =>
  when(
    'order',
    text(
      opening,
      '{{{lang.info}}}',
      '',
      lineWhen('lang.errormessage', '\t\t| {{{lang.errormessage}}} |', ''),
      factLines(['{{{lang.orderid}}}: {{{shortID}}}']),
      totalLine,
      '',
      'Error code: {{{error.code}}}',
      'Error message: {{{error.message}}}',
      '',
      '{{{lang.thanks}}} {{{siteName}}}.',
      '',
      '',
      '',
      '{{{lang.poweredBy}}}',
    ),
  )

export const emails = {
  newOrderReport,
  newOrderReportText,
  orderConfirmation,
  orderConfirmationText,
  orderCanceled,
  orderCanceledText,
  orderFailed: (): string => report('error', 'Error'),
  orderFailedText: (): string => '',
  orderWarning: (): string => report('warning', 'Warning'),
  orderWarningText: (): string => '',
}
