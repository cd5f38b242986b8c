/*
 * Shows the legal texts in a dialog, the conditions after loading them and the policies at once.
 */
import { join } from '../../core/late'
import { textOf } from '../../core/markup'
import { dialog } from '../../core/page/dialog'
import { template } from '../../core/templates'
import { vimo } from '../../core/vimo'
import { loadTerms, policies, termsText } from '../system/legal'

/**
 * The name makes the id and the title: `terms` gives `newUser_terms`, but takes its title from
 * `termsOfUse`.
 */
const open = dialog({
  markup: (name: string, body: string) =>
    template.modal({
      id: `newUser_${name}`,
      title: textOf(`signin.legal.${name === 'terms' ? 'termsOfUse' : name}.modal.title`),
      body,
      closeBtn: { label: textOf('system.close') },
    }),
})

/** What somebody agrees to who opens an account. */
const legal = {
  async conditions(): Promise<void> {
    // A failed load ends here in a log entry and a message, so the caller gets no rejected
    // promise.
    try {
      await loadTerms()
      open('conditions', termsText())
    } catch (error) {
      vimo.log('E', `The terms can't be shown: ${(error as Error).message}`)
      vimo.toastr('error', textOf('system.unavailable.dialog'))
    }
  },

  termsOfUse(): void {
    open('terms', policies())
  },
}

join(vimo.modules.signin, { legal })

declare module '../../core/vimo' {
  interface SigninModules {
    legal: typeof legal
  }
}
