import { expect, test, vi } from 'vitest'
import { fetchAgain, importFetched } from './fetched'

test('a part is imported only once all its files are there: a browser never asks again for a module that it has missed', async () => {
  let isOnline = false
  const asked: string[] = []
  vi.stubGlobal('fetch', async (address: string) => {
    asked.push(address.slice('https://shop.example.test/system/'.length))
    if (isOnline || address.endsWith('part.js')) return new Response('')
    throw new TypeError('Failed to fetch')
  })
  const load = vi.fn(async () => 'part')
  const open = (): Promise<string> =>
    importFetched(load, ['./part.js', './shared.js'], 'https://shop.example.test/system/vimo.js')
  await expect(open()).rejects.toThrow('Failed to fetch')
  expect(load).not.toHaveBeenCalled()
  isOnline = true
  expect(await Promise.all([open(), open()])).toEqual(['part', 'part'])
  expect(asked).toEqual(['part.js', 'shared.js', 'shared.js'])
})

test('a file whose answer got lost with the network is asked for again with the next link', async () => {
  const answers: ((answer: Response) => void)[] = []
  vi.stubGlobal('fetch', () => new Promise((resolve) => answers.push(resolve)))
  const part = importFetched(async () => 'part', ['./late.js'], 'https://shop.example.test/system/vimo.js')
  expect(answers).toHaveLength(1)
  fetchAgain()
  answers[1]!(new Response(''))
  expect(await part).toBe('part')
  fetchAgain()
  expect(answers).toHaveLength(2)
})

test('a file that never answers is given up, so that another try gets it over a connection of its own', async () => {
  vi.useFakeTimers()
  const never = (_address: string, { signal }: RequestInit): Promise<Response> =>
    new Promise((_, reject) => signal!.addEventListener('abort', () => reject(signal!.reason)))
  vi.stubGlobal('fetch', never)
  const open = (): Promise<string> =>
    importFetched(async () => 'part', ['./dead.js'], 'https://shop.example.test/system/vimo.js')
  const lost = expect(open()).rejects.toThrow()
  await vi.advanceTimersByTimeAsync(15_000)
  await lost
  vi.stubGlobal('fetch', async () => new Response(''))
  expect(await open()).toBe('part')
  vi.useRealTimers()
})
