/*
 * Checks `applies` at a fixed time, for the window and the conditions of a message.
 */
import { expect, test } from 'vitest'
import { openSite } from '../fixture'
import { applies } from './messages'

const now = Date.UTC(2027, 0, 1, 12)
const en = { variable: 'vimo.cfg.language', mustContain: '^en' }
const fr = { variable: 'cfg.language', mustContain: '^fr' }

// The start counts as inside the window, the end doesn't. A start without an end is compared with
// NaN, which hides the message. With no complete condition, `all` compares 0 with 0 and shows it,
// while the default needs more than 0.
test.each([
  ['without a window, also after its end', { date_to: now - 1 }, true],
  ['at its start', { showDate: now, date_to: now + 1 }, true],
  ['at its end', { showDate: now - 1, date_to: now }, false],
  ['with a start alone', { showDate: now - 1 }, false],
  ['with a start that is no date', { showDate: 'soon' }, true],
  ['when one of two conditions is met', { conditions: { values: [en, fr] } }, true],
  ['when all have to be met', { conditions: { values: [en, fr], mustMatch: 'all' } }, false],
  ['when no condition is complete', { conditions: { values: [{ variable: 'cfg.language' }] } }, false],
  ['when no condition is complete and all count', { conditions: { values: [{}], mustMatch: 'all' } }, true],
  [
    'when it asks for something else',
    { conditions: { values: [{ variable: 'vars.sessionID', mustContain: '.' }] } },
    false,
  ],
  ['with a broken pattern', { conditions: { values: [{ ...en, mustContain: '(' }] } }, false],
])('a message %s', (_name, message, shown) => {
  // The pattern `.` would match this value if conditions could read it.
  openSite({ vars: { sessionID: 'secret' } })
  expect(applies(message, now)).toBe(shown)
})
