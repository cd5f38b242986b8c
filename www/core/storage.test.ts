import { afterEach, expect, test, vi } from 'vitest'
import { openStore } from './storage'

afterEach(() => {
  vi.unstubAllGlobals()
})

test('a browser that refuses every write keeps what is still true, and nothing that has changed since', () => {
  const texts = new Map([
    ['shop/session', 'camille'],
    ['shop/language', 'fr_CA'],
  ])
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => texts.get(key) ?? null,
    removeItem: (key: string) => texts.delete(key),
    setItem() {
      throw new Error('The disk is full')
    },
  })
  const store = openStore('shop')
  store.setItem('session', '')
  store.setItem('language', 'fr_CA')
  expect(store.getItem('session')).toBe('')
  // The page of the next visitor.
  const next = openStore('shop')
  expect([next.getItem('session'), next.getItem('language')]).toEqual([null, 'fr_CA'])
})
