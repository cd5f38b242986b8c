import { expect, test } from 'vitest'
import { cleanLine, cleanMessage } from './fcts'

test('a report keeps its words, signs and lines, and loses what nobody can see', () => {
  const told = "L'été, «ça» plante… à 100,00 $!\n\n\n\t1) 日本語 🍕 aaaaah"
  expect(cleanMessage(` \u0000${told}\u0007\u0085 \n`)).toBe(told)
  expect(cleanLine('  Ann \t Lee\n\u0000 de   Roy ')).toBe('Ann Lee de Roy')
})
