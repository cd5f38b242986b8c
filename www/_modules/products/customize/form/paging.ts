import type { ProductRecord } from '../../../../core/records'
import { isOn } from '../../../../core/rules/flags'
import { vimo } from '../../../../core/vimo'

const blocks = '#itemSummary [data-group]'
const selectOf = (page: JQuery, group: number): JQuery<HTMLSelectElement> =>
  page.find<HTMLSelectElement>(`select[name="product.inclusions.groups[${group}].selected"]`)

/**
 * Shows the groups of inclusions one at a time, where the product wants it and the merchant's page has the buttons for
 * it: without these, nobody could reach the second group.
 */
export function pageInclusions(e: JQuery, id: string, product?: ProductRecord): void {
  const page = e.closest('.productPage')
  const bar = page.find('.inclusionsPages')
  const { groups = [], splitToPage } = product?.inclusions ?? {}
  if (!isOn(splitToPage?.enabled) || groups.length < 2 || !bar.length) return void page.find(blocks).remove()
  const inclusions = page.find('.itemInclusions').hide()
  setTimeout(() => {
    page.attr('data-inclusions-splitToPage', 'true')
    page.find('.itemInclusionsGroup').slice(1).hide()
    bindBar(page, bar.show(), groups.length)
    summarise(page, id, groups.length)
    inclusions.show()
  }, 100)
}

/** Whoever has chosen in the group that shows can go on to the next one; what was chosen before counts too. */
function bindBar(page: JQuery, bar: JQuery, count: number): void {
  const [previous, next] = ['.prev', '.next'].map((name) => bar.find(name)) as [JQuery, JQuery]
  const groups = page.find('.itemInclusionsGroup')
  let shown = 0
  const settle = (): void => {
    previous.prop('disabled', shown === 0)
    next.prop('disabled', shown >= count - 1 || !vimo.isUUID(String(selectOf(page, shown).val() ?? '')))
  }
  const go = (step: 1 | -1) => (): void => {
    groups.eq(shown).hide()
    shown += step
    groups.eq(shown).show()
    settle()
  }
  previous.off('click.page').on('click.page', go(-1))
  next.off('click.page').on('click.page', go(1))
  groups.find('.inclusionSelection').off('change.page').on('change.page', settle)
  settle()
}

/** Lists the groups in the summary of the product, where the merchant's page has one. */
function summarise(page: JQuery, id: string, count: number): void {
  const summary = page.find('#itemSummary')
  if (!summary.length) return
  summary.find('[data-group]').remove()
  const line = (group: number): JQuery => summary.find(`[data-group="${group}"] .inclusionItem`)
  const showChoice = (group: number): void => {
    const choice = String(selectOf(page, group).val() ?? '')
    if (!vimo.isUUID(choice)) return
    line(group).attr({ 'data-id': choice, 'vimo-lang': `vimo.datas.products.${choice}.locales.%LANG%.name` })
    vimo.functions.language.parseLocales(line(group))
  }
  for (let group = 0; group < count; group++) {
    const title = `<h5 aria-level="3" vimo-lang="vimo.datas.products.${id}.inclusions.groups.${group}.label"></h5>`
    const block = `<div data-group="${group}">${title}<div class="inclusionItem"></div><div class="included"></div><div class="customized"></div></div>`
    vimo.layout.outContent(summary.find('.vimoPanelBody'), block, true)
    showChoice(group)
    selectOf(page, group)
      .off('change.summary')
      .on('change.summary', () => {
        summary.find(`[data-group="${group}"]`).find('.included, .customized').empty()
        showChoice(group)
      })
  }
}
