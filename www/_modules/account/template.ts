/*
 * Registers the markup of a customer's balance in the shared template tree. `currentBalance` takes
 * the prepaid panel when `modules.prepaid` is set, and otherwise a plain panel if there is a
 * `currentBalance` to show. The functions return text whose double-brace tags are still to be
 * filled with data.
 */
import { addTemplates, template } from '../../core/templates'

const prepaid = {
  balance: {
    // Fetches the inner part from the tree when called, so it needs the registration below to have
    // run.
    base: (): string =>
      template.panel({
        cls: 'default userPrePaidBalancePanel',
        header: template.account.prepaid.balance.basePanelInner(),
      }),
    // Stands apart from its panel, so the content can be drawn again alone.
    basePanelInner: (): string => /* html */ `
<div class="userPrePaidBalance">
  <div class="balanceLinks right">
    <a class="refillBalance" href="#" role="button"><i class="fa fa-credit-card" aria-hidden="true"></i> <span vimo-lang="account.prepaid.balance.refillBtn"></span></a> -
    <a class="reloadBalance" href="#" role="button"><i class="fa fa-refresh" aria-hidden="true"></i> <span vimo-lang="account.prepaid.balance.reloadBtn"></span></a>
  </div>
  <h4><i class="fa fa-money" aria-hidden="true"></i> <span vimo-lang="account.prepaid.balance.title"></span> <span class="currentBalance right" vimo-lang-price="{{userBalance}}"></span></h4>
</div>`,
  },
}

/** The customer's balance beside the cart: prepaid money, or points. */
const currentBalance = (): string => /* html */ `
{{#modules.prepaid}}${template.account.prepaid.balance.base()}{{/modules.prepaid}}
{{^modules.prepaid}}{{#currentBalance}}
<div id="sideBalance" class="panel panel-default"><div class="panel-heading">
  <i class="fa fa-{{icon}}" aria-hidden="true"></i> <span vimo-lang="account.currentBalance.title"></span>
  <span class="right" vimo-lang-price="{{amount}}"></span>
  <div><a class="balanceRefillShow" href="#" role="button"><i class="fa fa-refresh" aria-hidden="true"></i> <span vimo-lang="account.currentBalance.refill.label"></span></a></div>
</div></div>
{{/currentBalance}}{{/modules.prepaid}}`

addTemplates('account', { prepaid, currentBalance })

/**
 * Types only: a template declared here exists at run time only once `addTemplates` has received
 * it.
 */
declare module '../../core/templates' {
  interface TemplateTree {
    account: AccountTemplates
  }
  interface AccountTemplates {
    /**
     * Other modules can add their own templates by merging into `PrepaidTemplates`.
     */
    prepaid: typeof prepaid & PrepaidTemplates
    currentBalance: typeof currentBalance
  }
  /** The templates that come with the prepaid balance. */
  interface PrepaidTemplates {}
}
