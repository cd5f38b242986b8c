import { $ } from '../../core/dom'
import { pathExists } from '../../core/functions/arrays'
import { icon, textOf } from '../../core/markup'
import { dialog } from '../../core/page/dialog'
import { isOn } from '../../core/rules/flags'
import { vimo } from '../../core/vimo'

const groups = ['products', 'categories'] as const
const switches = ['disable_client_cache', 'disable_server_cache', 'force_server_clearCache']
const paths = groups.flatMap((group) => switches.map((name) => `${group}.${name}`))

const isSet = (path: string): boolean => isOn(pathExists(vimo.devOpts, path))

/** The switches with which staff sees changes of the menu at once. */
export const showDialog = dialog({
  markup() {
    const text = (key: string): string => textOf(`system.developper.${key}`)
    const link = (cls: string): string => `<button type="button" class="btn btn-link ${cls}">${text(cls)}</button>`
    const row = (path: string): string =>
      `<li><button type="button" class="btn btn-link devSwitch" data-path="${path}"><i class="fa" aria-hidden="true"></i> ${text(path)}</button></li>`
    return vimo.layout.modal({
      id: 'developperOptionsModal',
      title: `${icon('wrench')} ${text('title')}`,
      closeBtn: { label: text('close') },
      body: /* html */ `
<div class="alert alert-danger">${text('warning')}</div>
<p>${link('checkAll')} ${link('uncheckAll')}</p>
<ul class="list-unstyled">${paths.map(row).join('')}</ul>`,
    })
  },
  bind(element) {
    element
      .on('click', '.devSwitch', ({ currentTarget }) => {
        const path = currentTarget.dataset.path!
        change([path], isSet(path) ? '0' : '1')
      })
      // A forced reload burdens the server for everybody: it is always a choice of its own.
      .on('click', '.checkAll', () =>
        change(
          paths.filter((path) => !path.includes('force')),
          '1',
        ),
      )
      .on('click', '.uncheckAll', () => change(paths, '0'))
    showSwitches()
  },
})

/** As long as a switch is on, the page says so. */
export function showWarnBar(): void {
  if ($('#devOptsEnabledWarnBar').length || !$('body').is('.devToolsEnabled')) return
  const label = `${icon('warning')} ${textOf('system.developper.enabled')}`
  vimo.layout.outContent('body', `<button type="button" id="devOptsEnabledWarnBar">${label}</button>`, 1)
  $('#devOptsEnabledWarnBar').on('click', () => vimo.modules.system.developper.showModal())
}

function change(changed: string[], value: '0' | '1'): void {
  for (const path of changed) vimo.functions.pathToObject((vimo.devOpts ??= {}), path, value)
  showSwitches()
  vimo.modules.system.developper.save()
}

function showSwitches(): void {
  for (const button of $('#developperOptionsModal .devSwitch').toArray()) {
    const on = isSet(button.dataset.path!)
    $(button)
      .attr('aria-pressed', String(on))
      .find('.fa')
      .toggleClass('fa-check-square-o', on)
      .toggleClass('fa-square-o', !on)
  }
}
