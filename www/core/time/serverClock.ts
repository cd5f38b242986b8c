import { changed } from '../changed'
import { $ } from '../dom'
import { request } from '../request'
import { vimo } from '../vimo'

/** Milliseconds by which the device clock may be off before the customer is told. */
const tolerated = 180_000
/** The alert neither comes nor goes more often than this. */
const alertPause = 120_000

/** A change of the offset by more milliseconds than this is confirmed before it counts. */
const greatestStep = 60_000
/** Milliseconds for which a confirmation is awaited before the next one is asked for. */
const patience = 10_000

/** A date text, or milliseconds since the epoch, which a text may hold too. */
const readTime = (time: number | string): number => new Date(Number(time) || time).getTime()

/** The current time on the ordering server's clock, which opening hours and due times follow. */
const date = {
  _date: null as Date | null,

  /** Corrects a device time, or the current one. */
  get(time?: Date | number | false | null): Date {
    date._date = new Date(Number(time || Date.now()) - adrift._diffms)
    return date._date
  },
}

/** The measured offset between the device clock and the server's. */
const adrift = {
  /** Device clock minus server clock in milliseconds. */
  _diffms: 0,
  /** Magnitude of the offset in whole minutes. */
  _diff: 0,
  /** The alert is shown. */
  _isAdrift: false,
  /** Device time at which the alert was last shown or hidden. */
  _lastAlertCheck: 0,
  /** The offset has been measured. */
  _isKnown: false,
  _requestTmr: undefined as ReturnType<typeof setTimeout> | undefined,

  /** Measures the offset from the time that the server puts on its messages. */
  check(time?: number | string | null): void {
    if (!time) return
    const offset = Date.now() - readTime(time)
    // A message that came while the device slept has waited: its time tells nothing of the clocks.
    if (adrift._isKnown && Math.abs(offset - adrift._diffms) > greatestStep) return confirm()
    clearTimeout(adrift._requestTmr)
    adrift.handle(offset)
    if (adrift._isAdrift) adrift._requestTmr = setTimeout(() => adrift.request(), 1000)
  },

  handle(offset: number): void {
    // Nothing on the page could tell the time any more.
    if (Number.isNaN(offset)) return
    const length = Math.abs(offset)
    adrift._diffms = offset
    adrift._isKnown = true
    const minutes = Math.round(length / 60_000)
    if (minutes !== adrift._diff) changed()
    adrift._diff = minutes
    const now = Date.now()
    const isAdrift = length > tolerated
    // A clock that has just been put back stands before the last change.
    if (isAdrift === adrift._isAdrift || Math.abs(now - adrift._lastAlertCheck) <= alertPause) return
    adrift._lastAlertCheck = now
    adrift._isAdrift = isAdrift
    $('.adrift_alert').toggle(isAdrift)
    $('.adrift_length').html(isAdrift ? vimo.functions.time.diffToStr(length) : '')
    if (!isAdrift) return
    vimo.functions.language.parseLocales($('.adrift_length'))
    vimo.log('W', `HOST IS ADRIFT: ${length / 60_000} minutes`)
  },

  /** Asks the server for its time; the callback gets the answer with the round trip in seconds as `ttl`. */
  request(callback?: (datas: { time?: number; ttl: number }) => void): void {
    clearTimeout(adrift._requestTmr)
    if (!vimo.socket) {
      if (callback) adrift._requestTmr = setTimeout(() => adrift.request(callback), 1000)
      return
    }
    const start = Date.now()
    const loss = vimo.vars._lastSocketLoss
    const offline = vimo.socket.connected === false
    request('core/getTime', undefined, (datas) => {
      const ttl = (Date.now() - start) / 1000
      const answer = { ...datas, ttl }
      callback?.(answer)
      // An answer from the other side of an outage measures the outage, not the clock.
      const measured = !offline && loss === vimo.vars._lastSocketLoss
      const offset = answer.time ? start - readTime(answer.time) : null
      if (!measured) return
      if (offset !== null) adrift.handle(offset)
      if (ttl > 5) vimo.log(ttl > 10 ? 'C' : 'W', `system.adrift.request ttl = ${ttl}, diff=${offset}`)
    })
  },
}

let isConfirming = false

function confirm(): void {
  if (isConfirming) return
  isConfirming = true
  setTimeout(() => {
    isConfirming = false
  }, patience)
  adrift.request()
}

vimo.Date = date
vimo.system.adrift = adrift

declare module '../vimo' {
  interface Root {
    Date: typeof date
  }
  interface SystemGroup {
    adrift: typeof adrift
  }
}
