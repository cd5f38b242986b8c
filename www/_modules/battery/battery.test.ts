/*
 * Feeds battery readings to `alarm.changed` and checks the icon, the message and the sounds that
 * follow. Time is faked, so delays of minutes pass at once. The alarm keeps its state in module
 * variables that outlive a test, which is why the set-up resets them along with the page.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openSite } from '../../core/fixture'
import '../../core/mobile/mobile'
import { vimo } from '../../core/vimo'
import { alarm } from './alarm'

/**
 * One player shared by all sounds, so plays can be counted; a sound ends only when a test
 * dispatches `ended`.
 */
const media = Object.assign(new EventTarget(), { currentTime: 0, play: vi.fn(async () => {}) })
const volume = vi.fn()
const discharge = (level: number): void => alarm.changed({ charging: false, level })
const charge = (level: number): void => alarm.changed({ charging: true, level })
const message = (): HTMLElement => document.querySelector('.batteryStatus')!
const shown = (selector: string): boolean => document.querySelector<HTMLElement>(selector)!.style.display !== 'none'
/**
 * The icon's class comes before its colour, in the order `setIcon` adds them; the tests rely on
 * that.
 */
const icon = (): string[] =>
  [...document.querySelector('.batteryLevel')!.classList].filter((name) => name !== 'batteryLevel')

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal(
    'Audio',
    class {
      constructor() {
        // biome-ignore lint/correctness/noConstructorReturn: every player is the same stand-in
        return media
      }
    },
  )
  vi.stubGlobal('system', { setSystemVolume: volume })
  document.body.innerHTML = `<div id="systemMessages"></div><ul><li class="batteryStatus-nav">
    <i class="batteryIsCharging"></i><i class="batteryAlert"></i><i class="batteryLevel fa-battery-empty"></i></li></ul>`
  const indicator = { show: true, animate: false }
  openSite({ cfg: { app: { type: 'kiosk' }, kiosk: { system: { battery: { indicator } } } } })
  vimo.apps = { kiosk: { status: { send: vi.fn() } } }
  vimo.layout.outContent = (target, html) => void (document.querySelector(target as string)!.innerHTML = html)
  // A stage left over from the last test would make a first reading in the same stage return
  // early, without sound or message.
  Object.assign(alarm.vars, { currentStage: '', currentLevel: -1, chargingLevel: -1, chargingInterval: null })
  alarm.sound.stop()
  media.play.mockClear()
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

// Icon and stage have separate thresholds. At 0.35 the icon is floor(0.35 * 4) = 1, already in the
// warning colour, yet no alarm sounds until the level is below 0.3.
test.each([
  [0.35, ['fa-battery-1', 'text-warning'], '', 0],
  [0.3, ['fa-battery-1', 'text-warning'], '', 0],
  [0.29, ['fa-battery-1', 'text-warning'], 'warning', 120],
  [0.19, ['fa-battery-0', 'text-danger'], 'warning', 60],
  [0.1, ['fa-battery-0', 'text-danger'], 'danger', 30],
  [0.05, ['fa-battery-0', 'text-danger'], 'danger', 2],
])('a kiosk runs on its battery at %d', async (level, classes, stage, seconds) => {
  discharge(level)
  expect(icon()).toEqual(classes)
  expect([shown('.batteryAlert'), shown('.batteryIsCharging')]).toEqual([true, false])
  expect(shown('.batteryStatus')).toBe(stage !== '')
  expect(message().querySelector('.currentLevel')!.textContent).toBe(`${Math.round(level * 100)}%`)
  expect(message().classList.contains(`message-${stage}`)).toBe(stage !== '')
  expect(media.play).toHaveBeenCalledTimes(stage ? 1 : 0)
  if (!stage) return
  expect(volume).toHaveBeenLastCalledWith(1)
  // The delay counts from the end of the sound: one millisecond short of it nothing repeats.
  media.dispatchEvent(new Event('ended'))
  await vi.advanceTimersByTimeAsync(seconds * 1000 - 1)
  expect(media.play).toHaveBeenCalledTimes(1)
  await vi.advanceTimersByTimeAsync(1)
  expect(media.play).toHaveBeenCalledTimes(2)
})

test('the alarm goes on though the host fails at its report and at the volume', () => {
  const fail = (): never => {
    throw new Error('no bridge')
  }
  // The report goes out before anything is drawn, so an error escaping from it would cost the
  // customer the whole alarm.
  vimo.apps!.kiosk!.status!.send = fail
  volume.mockImplementationOnce(fail)
  discharge(0.29)
  expect([shown('.batteryStatus'), media.play.mock.calls.length]).toEqual([true, 1])
})

test('the delay is chosen once for a stage, and no repeat of an earlier stage sounds in the next', async () => {
  discharge(0.29)
  media.dispatchEvent(new Event('ended'))
  // A stage that began at 0.15 would wait 60 seconds, but this one began at 0.29 and keeps its
  // 120.
  discharge(0.15)
  expect(alarm.sound.vars.loopDelay).toBe(120_000)
  await vi.advanceTimersByTimeAsync(110_000)
  discharge(0.1)
  // Likewise 0.04 alone would mean 2 seconds; the danger stage began at 0.1 and stays at 30.
  discharge(0.04)
  expect(alarm.sound.vars.loopDelay).toBe(30_000)
  // The second sound is still playing when the first stage would have repeated its own.
  await vi.advanceTimersByTimeAsync(15_000)
  // 125 seconds have passed, beyond the 120 of the first stage: the two plays are the starts of
  // the two stages.
  expect(media.play).toHaveBeenCalledTimes(2)
  charge(0.08)
  // Charging has stopped the alarm, so even the end of its last sound must not plan another.
  media.dispatchEvent(new Event('ended'))
  await vi.advanceTimersByTimeAsync(200_000)
  expect(media.play).toHaveBeenCalledTimes(2)
  expect([shown('.batteryStatus'), shown('.batteryIsCharging'), shown('.batteryAlert')]).toEqual([false, true, false])
})

test('a sound that the device refuses is tried again', async () => {
  media.play.mockRejectedValueOnce(new Error('not allowed'))
  // No `ended` follows a refused play, so the retry has to come from the refusal itself, after the
  // 30 seconds of this stage.
  discharge(0.1)
  await vi.advanceTimersByTimeAsync(30_000)
  expect(media.play).toHaveBeenCalledTimes(2)
})

test('the charging icon fills up again and again, and stands still when the battery is full', async () => {
  vimo.cfg.kiosk!.system!.battery!.indicator!.animate = true
  const watch = async (): Promise<string[]> => {
    const seen: string[] = []
    for (let step = 0; step < 6; step++) {
      // One step is one frame of the animation.
      await vi.advanceTimersByTimeAsync(500)
      seen.push(icon()[0]!.slice(-1))
    }
    return seen
  }
  charge(0.5)
  expect(await watch()).toEqual(['2', '3', '4', '0', '1', '2'])
  charge(1)
  // The animation first runs on from 3 to 4 and only then stands still, hence the look at the last
  // three frames alone.
  expect((await watch()).slice(-3)).toEqual(['4', '4', '4'])
  discharge(0.8)
  // floor(0.8 * 4) = 3, and it stays there because discharging clears the timer.
  expect(await watch()).toEqual(['3', '3', '3', '3', '3', '3'])
})

test('elsewhere than on a kiosk nothing happens', () => {
  vimo.cfg.app.type = 'phone'
  discharge(0.05)
  expect(vimo.apps!.kiosk!.status!.send).not.toHaveBeenCalled()
  // `fa-battery-empty` comes from the page's markup; the first icon drawn would have removed it.
  expect([icon(), media.play.mock.calls.length]).toEqual([['fa-battery-empty'], 0])
})
