import { $ } from '../../core/dom'
import { pathExists } from '../../core/functions/arrays'
import { isOn } from '../../core/rules/flags'
import { vimo } from '../../core/vimo'

const groups = ['products', 'categories'] as const
const switches = ['disable_client_cache', 'disable_server_cache', 'force_server_clearCache']
const paths = groups.flatMap((group) => switches.map((name) => `${group}.${name}`))

const isSet = (path: string): boolean => isOn(pathExists(vimo.devOpts, path))

export function showDialog(): void {
  if (!$('#developperOptionsModal').length) build()
  $('#developperOptionsModal').modal('show')
}

function build(): void {
  const text = (key: string): string => `<span vimo-lang="system.developper.${key}"></span>`
  const link = (cls: string): string => `<button type="button" class="btn btn-link ${cls}">${text(cls)}</button>`
  const row = (path: string): string =>
    `<li><button type="button" class="btn btn-link devSwitch" data-path="${path}"><i class="fa" aria-hidden="true"></i> ${text(path)}</button></li>`
  const body = `
<div class="alert alert-danger">${text('warning')}</div>
<p>${link('checkAll')} ${link('uncheckAll')}</p>
<ul class="list-unstyled">${paths.map(row).join('')}</ul>`
  const title = `<i class="fa fa-wrench" aria-hidden="true"></i> ${text('title')}`
  const closeBtn = { label: text('close') }
  vimo.layout.outContent('body', vimo.layout.modal({ id: 'developperOptionsModal', title, body, closeBtn }).trim(), 1)
  const dialog = $('#developperOptionsModal')
  dialog.find('.devSwitch').on('click', (event) => {
    const path = event.currentTarget.dataset.path!
    change([path], isSet(path) ? '0' : '1')
  })
  dialog.find('.checkAll').on('click', () => {
    // A forced reload burdens the server for everybody: it is always a choice of its own.
    const harmless = paths.filter((path) => !path.includes('force'))
    change(harmless, '1')
  })
  dialog.find('.uncheckAll').on('click', () => change(paths, '0'))
  showSwitches()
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
