/**
 * The point of sale has failed an order: the store's printer tells the kitchen. `lang` holds texts of orders.ticket.{{name}};
 * `message` is one of those below orders.ticket.message.
 */
const posFailed = (): string => /* html */ `
<h1>{{{lang.orderFailed}}}</h1>
<h2>{{status}} : {{code}}</h2>
<p>
  ref #: {{shortID}}<br>
  Date: {{date}}<br>
  {{lang.duetime}}: {{duetime}}<br>
  Mode: {{mode}}<br>
  {{lang.client}}: {{user.firstname}} {{user.lastname}}
</p>
<h3>{{error.code}} : {{{error.message}}}</h3>
<p>{{{lang.message}}}</p>`

export const tickets = { posFailed }
