import { addTemplates } from '../../core/templates'

const branchs = {
  /** The box on the cart page and above the products while the branch takes no order for the due time. */
  offHoursWarning: (): string => /* html */ `
<div class="alert alert-danger offHoursWarning" role="alert" style="display: none">
  <i class="fa fa-warning" aria-hidden="true"></i>
  <span vimo-lang="cart.branchIsClosed.naMode"></span> <span class="closedBranchModeStatus"></span>.
  <span class="currentLeadTime" style="display: none">
    <span vimo-lang="branchs.leadtime.isaround"></span>: ~<b></b> minutes.<br>
  </span>
  <button type="button" class="btn btn-link businessHoursSidebar" vimo-lang="checkout.viewHours"></button>
</div>`,
}

addTemplates('branchs', branchs)

type Templates = typeof branchs

declare module '../../core/templates' {
  interface TemplateTree {
    branchs: BranchTemplates
  }
  /** Each dialog adds its own. */
  interface BranchTemplates extends Templates {}
}
