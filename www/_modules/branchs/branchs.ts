import { readTexts } from '../../core/branchs'
import { changed } from '../../core/changed'
import { $ } from '../../core/dom'
import { afterContent } from '../../core/firstScreen'
import { type Late, later } from '../../core/late'
import { openPart } from '../../core/parts'
import { receiver } from '../../core/receiver'
import type { BranchRecord } from '../../core/records'
import { routed } from '../../core/routed'
import { isOn } from '../../core/rules/flags'
import { clocks } from '../../core/time/clocks'
import '../../core/ui/logo'
import { type BranchHours, vimo } from '../../core/vimo'
import { followMenu } from '../system/screens'
import { branchIsAvailableForOrdering, branchIsOpen, branchPhone, getLeadTime, getLeadTimes } from './answers'
import { branchRules, takeState } from './fcts'
import type { BranchStatusChange } from './protocol'
import {
  branchSave,
  branchSelect,
  branchSelected,
  changeBranch,
  clearSelected,
  keepsCart,
  settleMenu,
  takeBack,
  takeMenu,
} from './selection'
import { page, setToggleIcon } from './statusIcons'
import './template'

/** A failing branch goes offline 30 minutes after its last sign of life: the gate looks again just after that. */
const recheckPause = 1_800_500

const _branchsFCTS = branchRules(page)
Object.assign(globalThis, { _branchsFCTS })

const answers = { branchIsAvailableForOrdering, branchIsOpen, branchPhone, getLeadTime, getLeadTimes }
const functions: typeof answers & Late<BranchHours> = later(
  answers,
  { branchOpenHours: () => import('./rows') },
  () => import('./hours'),
)

/** The branch for which the logo was chosen last. */
let logoOf: string | null | undefined

const branchs = {
  /** The rules that the ordering server judges branches by. */
  _fcts: _branchsFCTS,

  /** The pending look at a failing branch, by branch id. */
  statusChangeLastActiveTimer: {} as Record<string, ReturnType<typeof setTimeout>>,

  routeEvent: routed<'branchs'>({
    /** Hands it to the module that has asked. */
    branchSearchResult(_datas, message) {
      receiver(vimo.modules, message.refModule ?? '', 'routeEvent')?.(message)
    },
    addressUpdated({ id, address }) {
      const branch = recordOf(id)
      if (!branch) return
      readTexts(address)
      branch.address = address
      // The taxes depend on the region.
      judgeAnew(id)
    },
    configUpdated(datas) {
      const branch = recordOf(datas.id)
      if (!branch) return
      branch.configs = datas.configs
      vimo.msgApi.send({ module: 'branch', action: 'configChanged', datas })
      judgeAnew(datas.id)
    },
    branchStatusChange(change) {
      const branch = recordOf(change.id)
      if (branch) changeStatus(branch, change)
    },
    'settings.set'({ id, path, value }) {
      const { configs } = recordOf(id) ?? {}
      if (!configs) return
      vimo.functions.pathToObject(configs, path, value)
      if (id !== vimo.datas.cart.branch) return
      judgeAnew(id)
      if (path === 'pos.status.override') branchs.updateHealth({ id })
    },
  }),

  keepsCart,
  takeMenu,
  settleMenu,
  branchSelect,
  branchSave,
  branchSelected,
  clearSelected,
  changeBranch,
  takeBack,
  setToggleIcon,

  /** What the customer reads of hours, telephones and lead times. */
  functions,

  /** The branch whose menu a branch uses. */
  getCentralMenuBranch(branch: string): string {
    return _branchsFCTS.getCentralMenuBranch(branch)
  },

  /** Opens the dialog of a branch's hours in a mode; the cart's unless others are named. */
  businessHoursModal(vars?: { branch?: string | null; mode?: string | null }): void {
    if (vimo.cfg.site.mode === 'retail') return
    void openPart(
      () => import('./hoursDialog'),
      ({ showHours }) => showHours(vars),
    )
  },

  /** Shows the health of a branch wherever the page speaks of it. */
  updateHealth(datas?: { id: string; health?: string }): void {
    if (!datas) return
    const { branchs: records, cart } = vimo.datas
    const record = records[datas.id]
    if (record && datas.health) record.health = datas.health
    if ($('.branchSelectionItem').length) vimo.modules.branchs.updateSelectionItem(datas.id)
    if (datas.id !== cart.branch) return
    branchs.updateSelectedBranchInfos()
    changed()
  },

  /** The logo, and the entry of the information menu, for the chosen branch. */
  updateSelectedBranchInfos(): void {
    const { branchs: records, cart } = vimo.datas
    // Each may have its own.
    if (cart.branch !== logoOf) afterContent(() => vimo.layout.setLogo('#site-wrapper'))
    logoOf = cart.branch
    const branch = records[cart.branch ?? '']
    const isLinked = isOn(branch?.configs?.pos?.integrated)
    const isOnline = branch?.health === 'OK'
    const menu = $('#InformationsMenuDropdown')
    menu.find('.currentBranchInfos').toggleClass('hidden', !isLinked)
    menu.find('.infoLink').toggleClass('branchIsOffline', isLinked && !isOnline)
    if (!isLinked) return
    menu.find('.branchConnexionStatus.branchIsOnline').toggleClass('hidden', !isOnline)
    menu.find('.branchConnexionStatus.branchIsOffline').toggleClass('hidden', isOnline)
  },

  /** Lets the customer change how and when he wants his order. */
  changeTime(): void {
    void openPart(
      () => import('./timeDialog'),
      ({ changeTime }) => changeTime(),
    )
  },

  /** Lets the customer see the menu of a branch that can't be reached. */
  branchOfflineModal(id: string, _addressid?: string | null, zoneid?: string | null): false {
    void openPart(
      () => import('./offlineDialog'),
      ({ showOffline }) => showOffline(id, zoneid),
    )
    return false
  },
}

/** The record of an id from outside, and nothing that every object inherits. */
function recordOf(id: string): BranchRecord | undefined {
  const { branchs: records } = vimo.datas
  return Object.hasOwn(records, id) ? records[id] : undefined
}

/** When its own branch changes, the order gets new amounts, and the page new times; else only the order gate looks again. */
function judgeAnew(id: string): void {
  const { cart } = vimo.modules
  if (id !== vimo.datas.cart.branch) return changed()
  cart.side?.selectedBranch()
  cart.reprice()
  followMenu()
}

function changeStatus(branch: BranchRecord, datas: BranchStatusChange): void {
  const { id, health, lastActive } = datas
  takeState(branch, datas)
  if (lastActive) branch.lastActive = lastActive
  else if (health === 'OK') branch.lastActive = clocks.judging().toISOString()
  branchs.updateHealth(datas)
  vimo.modules.cart.side?.selectedBranch('#Pane-Sidebar')
  vimo.msgApi.send({ module: 'branch', action: 'status', datas })
  changed()
  const timers = branchs.statusChangeLastActiveTimer
  clearTimeout(timers[id])
  delete timers[id]
  if (health === 'FAIL') timers[id] = setTimeout(changed, recheckPause)
}

vimo.modules.branchs = later(branchs, {}, () => import('./rows'))

declare module '../../core/vimo' {
  interface Modules {
    branchs: typeof branchs & Late<BranchRows>
  }
}
