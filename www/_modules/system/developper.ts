import { onCustomerLeaves } from '../../core/customer'
import { $ } from '../../core/dom'
import { openPart } from '../../core/parts'
import { type Flag, isOn } from '../../core/rules/flags'
import { storeKey } from '../../core/state'
import { vimo } from '../../core/vimo'

export interface DeveloperOptions {
  products?: Record<string, Flag>
  categories?: Record<string, Flag>
}

/** The switches reach into caches that every customer of the site shares. */
const mayUse = (): boolean => vimo.env === 'dev' || vimo.datas.user?.type === 'admin'

const isSwitchedOn = (): boolean => Object.values(vimo.functions.flattenObject(vimo.devOpts ?? {})).some(isOn)

function restore(): DeveloperOptions {
  try {
    return JSON.parse(vimo.storage.getItem(storeKey('devOpts')) ?? '') ?? developper._overrides
  } catch {
    return developper._overrides
  }
}

/** Switches with which developers and the merchant's staff bypass the catalogue's caches, behind Ctrl+Alt+O. */
export const developper = {
  _overrides: {} as DeveloperOptions,

  _init(): void {
    vimo.devOpts = restore()
    document.onkeydown = (event) => {
      if (event.ctrlKey && event.altKey && event.code === 'KeyO' && mayUse()) developper.showModal()
    }
    developper.setDevWarnBar()
  },

  /** Keeps the switches on the device. */
  save(): void {
    vimo.storage.setItem(storeKey('devOpts'), JSON.stringify(vimo.devOpts))
    developper.setDevWarnBar()
  },

  setDevWarnBar(): void {
    const on = isSwitchedOn()
    $('body').toggleClass('devToolsEnabled', on)
    if (on && !$('#devOptsEnabledWarnBar').length) {
      const text = '<span vimo-lang="system.developper.enabled"></span>'
      const icon = '<i class="fa fa-warning" aria-hidden="true"></i>'
      vimo.layout.outContent('body', `<button type="button" id="devOptsEnabledWarnBar">${icon} ${text}</button>`, 1)
      $('#devOptsEnabledWarnBar').on('click', () => developper.showModal())
    }
    $('#devOptsEnabledWarnBar').toggle(on)
  },

  /** Whoever may not use the switches any more can only turn them off. */
  showModal(): void {
    if (!mayUse()) return developper.check()
    void openPart(
      () => import('./developperDialog'),
      ({ showDialog }) => showDialog(),
    )
  },

  /** Turns the switches off where nobody may use them: those of an administrator go with him. */
  check(): void {
    if (mayUse() || !isSwitchedOn()) return
    vimo.devOpts = {}
    developper.save()
  },
}

onCustomerLeaves(() => developper.check())
