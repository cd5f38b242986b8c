import { expect, test } from 'vitest'
import { $ } from '../dom'
import { fadeIn, fadeOut } from './motion'

test('what is shown again while it fades out stays', async () => {
  const button = $('<button>').appendTo('body')
  await Promise.all([fadeOut(button), fadeIn(button)])
  expect(button.css('display')).not.toBe('none')
  await fadeOut(button)
  expect(button.css('display')).toBe('none')
})
