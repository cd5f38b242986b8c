import { vimo } from '../../core/vimo'

/** The volume of the kiosk's host application. */
type Host = typeof globalThis & { system?: { setSystemVolume?: (volume: number) => void } }

const shortestDelay = 100
const silent = { play: false, loop: false, loopDelay: shortestDelay, volume: 1 }

let repeat: ReturnType<typeof setTimeout> | undefined

/** The sound of a low battery. */
export interface Sound {
  /** Made for the first play and kept. */
  _media?: HTMLAudioElement
  vars: {
    play: boolean
    loop: boolean
    /** Milliseconds between the end of one play-through and the next. */
    loopDelay: number
    /** From 0 to 1. */
    volume: number
  }
  play(): void
  /** Ends the repeats. What sounds now is heard to its end. */
  stop(): void
}

export const sound: Sound = {
  vars: { ...silent },

  play() {
    sound.vars.play = true
    if (!sound._media) {
      sound._media = new Audio(`${vimo.cfg.cdn.userContent}/assets/dist/audio/samsung_low_battery.mp3`)
      sound._media.addEventListener('ended', onEnded)
    }
    start(sound._media)
  },

  stop() {
    clearTimeout(repeat)
    Object.assign(sound.vars, silent)
  },
}

function start(media: HTMLAudioElement): void {
  ;(globalThis as Host).system?.setSystemVolume?.(sound.vars.volume)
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
