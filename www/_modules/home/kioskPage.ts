import { join } from '../../core/late'
import { textOf } from '../../core/markup'
import { screen } from '../../core/page/screen'
import { addTemplates, render, template } from '../../core/templates'
import { vimo } from '../../core/vimo'
import { branchList } from './branchList'
import type { BranchRow } from './protocol'

/** The first page of a kiosk that serves several branches. */
const kioskBranchs = (): string => /* html */ `
<section class="kioskBranchPage">
  <div class="logo" data-force-main="true"></div>
  <h1 vimo-lang="home.kiosk.title"></h1>
  ${template.pagination.search.branch()}
</section>`

addTemplates('home', { kioskBranchs })

declare module '../../core/templates' {
  interface HomeTemplates {
    kioskBranchs: typeof kioskBranchs
  }
}

/** The branches at which a kiosk takes orders. */
function rows(): BranchRow[] {
  return Object.values(vimo.datas.branchs).flatMap((branch) => {
    const [first] = branch.stealth ? [] : vimo.modules.system.getAvailableModes({ branch: branch.id })
    return first ? branchList.rowOf(branch, first.mode) : []
  })
}

/** Lets the customer choose the branch that he orders from. */
const _chooseBranch = screen({
  title: () => textOf('home.title'),
  markup: () => render('home_kioskBranchs', () => template.home.kioskBranchs(), { branchs: rows() }),
  bind() {
    vimo.layout.setLogo('.kioskBranchPage')
    vimo.modules.branchs.bindSelectBind()
  },
})

join(vimo.modules.home, { _chooseBranch })

declare module '../../core/vimo' {
  interface HomeModules {
    _chooseBranch: typeof _chooseBranch
  }
}
