import { $ } from '../../core/dom'
import { join } from '../../core/late'
import { icon, textOf } from '../../core/markup'
import { vimo } from '../../core/vimo'
import './branchs'

/** Paints the row of a branch in a list of branches. */
function updateSelectionItem(id: string): void {
  const row = $('.branchSelectionItem').filter((_, item) => item.dataset.id === id)
  const status = row.length > 0 && branchs._fcts.checkStatus._init({ branch: id })
  if (!status) return
  const [state, text] = !status.isEnabled
    ? ['danger', 'disabled']
    : !status.isOn
      ? ['danger', 'offline']
      : !status.isInHours
        ? ['warning', 'offHours']
        : ['', '']
  row.attr('data-health', vimo.datas.branchs[id]!.health ?? '')
  const message = row.find('.ChooseBranchRowStatusMessage').toggleClass('hidden', !text)
  if (text) vimo.layout.outContent(message, `${icon('warning')} ${textOf(`branchs.status.${text}`)}`)
  else message.empty().removeAttr('data-loaded')
  row
    .find('.ChooseBranchRow')
    .removeClass('well alert alert-danger alert-success alert-warning')
    .addClass(state ? `alert alert-${state}` : 'well')
}

/** Binds every button that chooses a branch. */
function bindSelectBind(): void {
  $('.branchSelect')
    .off('click.branchSelect')
    .on('click.branchSelect', ({ currentTarget }) => {
      const { branchid, zoneid } = currentTarget.dataset
      if (branchid) branchs.branchSelect(branchid, zoneid)
      $('.modal.show').modal('hide')
    })
}

const branchs: typeof vimo.modules.branchs = join(vimo.modules.branchs, { updateSelectionItem, bindSelectBind })

declare module '../../core/vimo' {
  /** What lists of branches need. */
  interface BranchRows {
    updateSelectionItem: typeof updateSelectionItem
    bindSelectBind: typeof bindSelectBind
  }
}
