/*
 * Fills the error screen with the notice of a locked device and, given a phone number, a link that
 * dials it, and only then uncovers it.
 */
import { $ } from '../../core/dom'
import { vimo } from '../../core/vimo'

/** Covers the page for good: the merchant has locked this device. */
export function blockDevice(phone?: string | number): void {
  const screen = $('.errorScreen')
  screen.find('span').attr('vimo-lang', 'sessions.deviceBlocked.title')
  if (phone) {
    const text = $('<span vimo-lang="sessions.deviceBlocked.contactUs"></span>')
    // Whatever is neither digit nor plus goes: "418 555-0100" dials tel:4185550100.
    const link = $('<a>')
      .attr('href', `tel:${String(phone).replace(/[^\d+]/g, '')}`)
      .text(phone)
    screen.find('h2').empty().append(text, ' ', link)
  }
  vimo.functions.language.parseLocales(screen)
  screen.removeClass('hidden')
  $('body').addClass('modal-open')
  vimo.layout.setLogo(screen)
}
