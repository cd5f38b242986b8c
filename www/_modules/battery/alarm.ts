import { $ } from '../../core/dom'
import { wholePercent } from '../../core/functions/numbers'
import type { BatteryStatus } from '../../core/mobile/battery'
import { askOutside } from '../../core/mobile/shell'
import { isOn } from '../../core/rules/flags'
import { isKiosk } from '../../core/state'
import { vimo } from '../../core/vimo'
import { sound } from './sound'

export type Stage = '' | 'warning' | 'danger'

const icons = ['fa-battery-0', 'fa-battery-1', 'fa-battery-2', 'fa-battery-3', 'fa-battery-4']
const full = 4
/** Milliseconds between two pictures of the charging animation. */
const frame = 500

const vars = {
  /** Animate the icon while the kiosk charges. */
  animate: false,
  /** The alarm that sounds. */
  currentStage: '' as Stage,
  /** Icon of the last reading, 0 to 4. */
  currentLevel: -1,
  /** How charging shows: not at all, as a still icon, or animated by a timer. */
  chargingInterval: null as null | 'static' | ReturnType<typeof setInterval>,
  /** Next icon of the animation. */
  chargingLevel: -1,
}

const indicator = (): { show?: boolean | string; animate?: boolean | string } =>
  vimo.cfg.kiosk?.system?.battery?.indicator ?? {}
const message = (): JQuery => $('#systemMessages .batteryStatus')

function stageAt(level: number): Stage {
  if (level <= 0.1) return 'danger'
  return level < 0.3 ? 'warning' : ''
}

/** Seconds between two alarms. */
function delayAt(level: number, stage: Stage): number {
  if (stage === 'danger') return level <= 0.05 ? 2 : 30
  return level < 0.2 ? 60 : 120
}

function changed(status: Partial<BatteryStatus> = vimo.mobile.battery._status): void {
  if (!isKiosk()) return
  askOutside(() => vimo.apps?.kiosk?.status?.send())
  const { animate, show } = indicator()
  vars.animate = isOn(animate)
  $('.batteryStatus-nav').toggle(isOn(show))
  const { charging, level } = status
  $('.batteryIsCharging').toggle(charging === true)
  $('.batteryAlert').toggle(charging === false)
  if (level === undefined) return
  vars.currentLevel = Math.floor(level * full)
  if (vars.chargingLevel < 0) vars.chargingLevel = vars.currentLevel
  if (charging) showCharging()
  else showDischarging(level)
}

function showDischarging(level: number): void {
  if (vars.chargingInterval && vars.chargingInterval !== 'static') clearInterval(vars.chargingInterval)
  vars.chargingInterval = null
  setIcon()
  drawMessage()
  message()
    .find('.currentLevel')
    .text(`${wholePercent(level, 1)}%`)
  const stage = stageAt(level)
  // The delay belongs to the stage: readings within it don't start the alarm anew.
  if (stage === vars.currentStage) return
  sound.stop()
  vars.currentStage = stage
  if (!stage) return void message().hide()
  Object.assign(sound.vars, { volume: 1, loop: true, loopDelay: delayAt(level, stage) * 1000 })
  sound.play()
  message().removeClass('message-info message-warning message-danger').addClass(`message-${stage}`).show()
}

function showCharging(): void {
  sound.stop()
  vars.currentStage = ''
  if (vars.chargingInterval !== null) return setIcon()
  message().hide()
  if (vars.animate) vars.chargingInterval = setInterval(animate, frame)
  else {
    vars.chargingInterval = 'static'
    setIcon()
  }
}

/** The icon fills up again and again; that of a full battery stands still. */
function animate(): void {
  if (vars.chargingLevel > full) vars.chargingLevel = 0
  if (vars.chargingLevel === full && vars.currentLevel === full) return setIcon()
  setIcon(vars.chargingLevel)
  vars.chargingLevel++
}

/** Draws the icon of a level, in the colour of the real one. */
function setIcon(level: number = vars.currentLevel): void {
  if (!isOn(indicator().show)) return
  const colour = ['text-danger', 'text-warning'][vars.currentLevel] ?? ''
  $('.batteryLevel')
    .removeClass(['text-info', 'text-warning', 'text-danger', 'fa-battery-empty', ...icons])
    .addClass([icons[level] ?? '', colour])
}

/** The message stands with the others of the system. */
function drawMessage(): void {
  if (message().length) return
  const html = /* html */ `
<div class="message batteryStatus" role="alert" style="display: none">
  <i class="fa fa-warning" aria-hidden="true"></i>
  <span><span vimo-lang="system.batteryStatus.discharging"></span> <b class="currentLevel"></b></span>
</div>`
  vimo.layout.outContent('#systemMessages', html, 'p')
}

export const alarm = { vars, sound, changed, _setIcon: setIcon }
export type Alarm = typeof alarm
