/*
 * Asks for a password twice and checks that the late answer to the first request leaves the second
 * dialog alone.
 */
import { expect, test, vi } from 'vitest'
import { $ } from '../../core/dom'
import { comes } from '../../core/fixture'
import { choose, openPage } from '../../core/forms/fixture'
import '../../core/templates/builders'
import '../../core/templates/root'
import { vimo } from '../../core/vimo'
import './signin'
import './passwordReset'

test('who asks anew for a password reads what becomes of that, not of the address that he had typed before', async () => {
  openPage()
  const asked = vi.mocked(vimo._emit).mock.calls
  const ask = async (email: string): Promise<(answer: object) => void> => {
    // Counted before the form is sent, so that `asked[length]` is the call made by this very
    // submit.
    const { length } = asked
    vimo.modules.signin.passwordReset.init()
    choose('passwordReset.email', email)
    $<HTMLFormElement>('#passwordResetForm')[0]!.requestSubmit()
    await comes(() => expect(asked).toHaveLength(length + 1))
    return asked[length]![0].cback as never
  }
  const isTold = (): boolean => $('.passwordResetFormResult .alert').length > 0
  const late = await ask('zoe@example.com')
  const answer = await ask('zoe@example.org')
  late({ result: 'not_found' })
  // Gives the late answer time to be worked off; without this pause the next check would pass
  // before anything could appear.
  await new Promise((resolve) => setTimeout(resolve))
  expect(isTold()).toBe(false)
  answer({ result: 'success' })
  await comes(() => expect(isTold()).toBe(true))
})
