import { join } from '../../core/late'
import { currentRoute } from '../../core/state'
import { addTemplates, render, template } from '../../core/templates'
import { vimo } from '../../core/vimo'
import { branchList } from './branchList'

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

/** Lets the customer choose the branch that he orders from. */
function _chooseBranch(): void {
  if (!currentRoute().startsWith('home')) return
  const { branchs, system } = vimo.modules
  const rows = Object.values(vimo.datas.branchs).flatMap((branch) => {
    const [first] = branch.stealth ? [] : system.getAvailableModes({ branch: branch.id })
    return first ? branchList.rowOf(branch, first.mode) : []
  })
  system.title.set('<span vimo-lang="home.title"></span>')
  system.hideAllPages()
  system.outContent(render('home_kioskBranchs', () => template.home.kioskBranchs(), { branchs: rows }))
  vimo.layout.setLogo('.kioskBranchPage')
  branchs.bindSelectBind()
}

join(vimo.modules.home, { _chooseBranch })

declare module '../../core/vimo' {
  interface HomeModules {
    _chooseBranch: typeof _chooseBranch
  }
}
