/*
 * Checks the date picker under a fixed clock, so that relative limits fall on known days.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { $ } from '../dom'
import { field, openPage, put } from './fixture'
import { openPicker } from './picker'

beforeEach(() => {
  openPage()
  vi.useFakeTimers({ now: new Date(2027, 0, 4, 15) })
  return () => vi.useRealTimers()
})

test('a time that is set before its day stays', () => {
  put('<p class="datetimepicker"><input type="text" name="due" data-greaterThan="+2"></p>')
  openPicker(field('due'))
  // "+2" allows nothing before January 6 at 15:00, so 12:30 today is too early and waits in the
  // time input.
  $('.datePopupTime input').val('12:30').trigger('change')
  expect(field('due').value).toBe('')
  $('[data-vc-date="2027-01-08"] button').trigger('click')
  expect(field('due').value).toBe('2027-01-08 12:30')
})
