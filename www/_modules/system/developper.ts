import { onCustomerLeaves } from '../../core/customer'
import { $ } from '../../core/dom'
import { openPart, usePart } from '../../core/parts'
import { type Flag, isOn } from '../../core/rules/flags'
import { storeKey } from '../../core/state'
import { vimo } from '../../core/vimo'

export interface DeveloperOptions {
  products?: Record<string, Flag>
  categories?: Record<string, Flag>
}

/** The switches reach into caches that every customer of the site shares. */
const mayUse = (): boolean => vimo.env === 'dev' || vimo.datas.user?.type === 'admin'

const dialogFile = (): Promise<typeof import('./developperDialog')> => import('./developperDialog')

const isSwitchedOn = (): boolean => Object.values(vimo.functions.flattenObject(vimo.devOpts ?? {})).some(isOn)

function restore(): DeveloperOptions {
  try {
    return JSON.parse(vimo.storage.getItem(storeKey('devOpts')) ?? 'null') ?? developper._overrides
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
    const bar = $('#devOptsEnabledWarnBar').toggle(on)
    if (on && !bar.length) usePart(dialogFile, ({ showWarnBar }) => showWarnBar())
  },

  /** Whoever may not use the switches any more can only turn them off. */
  showModal(): void {
    if (!mayUse()) return developper.check()
    void openPart(dialogFile, ({ showDialog }) => showDialog())
  },

  /** Turns the switches off where nobody may use them: those of an administrator go with him. */
  check(): void {
    if (mayUse() || !isSwitchedOn()) return
    vimo.devOpts = {}
    developper.save()
  },
}

onCustomerLeaves(() => developper.check())
