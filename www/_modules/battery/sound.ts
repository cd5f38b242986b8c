import { askOutside } from '../../core/mobile/shell'
import { vimo } from '../../core/vimo'

/** The volume of the kiosk's host application. */
type Host = typeof globalThis & { system?: { setSystemVolume?: (volume: number) => void } }

const shortestDelay = 100
const silent = {
  play: false,
  loop: false,
  /** Milliseconds between the end of one play-through and the next. */
  loopDelay: shortestDelay,
  /** From 0 to 1. */
  volume: 1,
}

let repeat: ReturnType<typeof setTimeout> | undefined

/** The sound of a low battery. */
export const sound = {
  /** Made for the first play and kept. */
  _media: undefined as HTMLAudioElement | undefined,
  vars: { ...silent },

  play(): void {
    sound.vars.play = true
    if (!sound._media) {
      sound._media = new Audio(`${vimo.cfg.cdn.userContent}/assets/dist/audio/samsung_low_battery.mp3`)
      sound._media.addEventListener('ended', onEnded)
    }
    start(sound._media)
  },

  /** Ends the repeats. What sounds now is heard to its end. */
  stop(): void {
    clearTimeout(repeat)
    Object.assign(sound.vars, silent)
  },
}

function start(media: HTMLAudioElement): void {
  askOutside(() => (globalThis as Host).system?.setSystemVolume?.(sound.vars.volume))
  // A sound that can't be played now is tried again like one that has ended.
  media.play().catch(onEnded)
}

function onEnded(): void {
  const { _media: media, vars } = sound
  if (!media) return
  media.currentTime = 0
  if (!vars.play || !vars.loop) return sound.stop()
  if (vars.loopDelay) vars.loopDelay = Math.max(vars.loopDelay, shortestDelay)
  clearTimeout(repeat)
  repeat = setTimeout(start, vars.loopDelay, media)
}
