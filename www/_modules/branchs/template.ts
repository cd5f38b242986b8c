import { addTemplates } from '../../core/templates'

const branchs = {
  /** Above the dishes, what the side cart says of the branch: on a phone nobody sees that. */
  state: (): string => /* html */ `
<div class="alert alert-danger branchStatus" role="alert" style="display: none">
  <span class="branchOfflineMsg branchOfflineMsg_offline" vimo-lang="cart.selectedBranch.isoffline.msg.offline"></span>
  <span class="branchOfflineMsg branchOfflineMsg_health" vimo-lang="cart.selectedBranch.isoffline.msg.health"></span>
</div>
<p class="alert alert-info opensLater" style="display: none"><span vimo-lang="branchs.hours.opensLater"></span> <b></b>.</p>`,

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
