// @vitest-environment node
import { expect, test } from 'vitest'
import { basename, dirname, isUUID, password, uuid } from './basics'

const standard = '12345678-abcd-4def-8abc-1234567890ab'
const legacy = '1234567890ab-4def-1234-8abc-12345678'

test('both forms of record ids are known', () => {
  expect([standard, legacy.toUpperCase(), ` ${standard} `].map(isUUID)).toEqual([true, true, true])
  const others = [
    '',
    null,
    undefined,
    5,
    'featured',
    standard.replace('-4', '-6'),
    `${standard}0`,
    standard.replace('-8', '-7'),
    legacy.replace('-8', '-7'),
  ]
  expect(others.filter(isUUID)).toEqual([])
  expect(uuid.list({ a: legacy, b: [standard, standard.toUpperCase()], c: `x${legacy}` })).toEqual([standard, legacy])
  expect(uuid.list(undefined)).toEqual([])
})

test('passwords have the length and the characters asked for', () => {
  for (let tries = 0; tries < 200; tries++) {
    expect(password.generate()).toMatch(/^[A-Za-z\d!$%&*()\-_=+[{\]};:@#~|,<.>?]{10}$/)
    expect(password.generate(12, false)).toMatch(/^[A-Za-z\d]{12}$/)
    expect(password.generate(1)).toMatch(/^[^A-Za-z\d]$/)
    expect(password.generate(1, false)).toMatch(/^\d$/)
  }
})

test('operations on texts', () => {
  expect('montréal'.ucfirst()).toBe('Montréal')
  expect(['12345'.insertAt(-3, '<b>'), '12'.insertAt(-3, '<b>'), '12'.insertAt(1, '<b>')]).toEqual([
    '12<b>345',
    '<b>12',
    '1<b>2',
  ])
  expect('Hmmmm!!! AaAa, ok...'.RemoveDuplicates()).toBe('Hmm Aa ok')
  expect(['7'.leftPad(), '1234567'.leftPad(6), '12'.leftPad(4, '*')]).toEqual(['07', '1234567', '**12'])
  expect([basename('a/b/c.js'), basename('c.js'), dirname('a/b/c.js'), dirname('c.js')]).toEqual([
    'c.js',
    'c.js',
    'a/b/',
    '',
  ])
  expect(Object.keys(String.prototype)).toEqual([])
})
