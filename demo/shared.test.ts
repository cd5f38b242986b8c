// @vitest-environment node
import { execFileSync } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'

// Runs in a child process, so that nothing of the test runner's own module handling helps the
// built file to load.
test('a server in plain Node has the rules and the e-mails of the client', () => {
  const folder = mkdtempSync(join(tmpdir(), 'shared-'))
  const [builder, file] = [join(import.meta.dirname, '../scripts/shared.mjs'), join(folder, 'shared.mjs')]
  // The build has to end before its result is imported. `JSON.stringify` quotes the paths as
  // JavaScript strings, backslashes included.
  const script = `
    const { buildShared } = await import(${JSON.stringify(builder)})
    await buildShared(${JSON.stringify(file)})
    const { cartRulesCalculation, ordersTemplate, productsFcts, promosFcts } = await import(${JSON.stringify(file)})
    const { emails, tickets } = ordersTemplate.orders
    const texts = [emails.orderConfirmation(), emails.orderConfirmationText(), tickets.posFailed()]
    const rules = [cartRulesCalculation.calculateCart, productsFcts.priceOf, promosFcts.applyPromotions]
    console.log([...rules.map((rule) => typeof rule), ...texts.map((text) => text.includes('{{'))].join())`
  try {
    // Throws if the child exits with an error, which fails the test too.
    const said = execFileSync(process.execPath, ['--input-type=module', '--eval', script], { encoding: 'utf8' })
    // Three rules that are functions, then three texts that still hold their `{{` placeholders.
    expect(said.trim()).toBe('function,function,function,true,true,true')
  } finally {
    rmSync(folder, { recursive: true })
  }
})
