import { expect, test } from 'vitest'
import { redirect, wayBack } from './redirect'
import { vimo } from './vimo'

test('a page that leads on to another one does not lie on the way back', () => {
  const open = (data: string): void => void (vimo._pagesHistory ??= []).push({ time: '', data, millis: false })
  open('/changelog')
  open('/account')
  redirect('#!/signin')
  open('/signin')
  expect(location.hash).toBe('#!/signin')
  expect(wayBack()).toEqual(['/changelog', '/signin'])
})
