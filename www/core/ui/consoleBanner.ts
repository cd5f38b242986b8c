/*
 * Writes a text with the configured `site` and `signature` to the console when the window's size
 * hints at docked developer tools. The test runs at start and at each resize; once `_sent` is set,
 * `send` returns early.
 */
import { join } from '../late'
import { vimo } from '../vimo'

/** Greets whoever opens the developer tools, once. */
const _consoleMsg = {
  _sent: false,
  // An outer height of 900 over an inner one of 700 counts as open: 200 > 150.
  send(): void {
    const toolsOpen = outerHeight - innerHeight > 150 || outerWidth - innerWidth > 100
    if (vimo.env === 'dev' || _consoleMsg._sent || !toolsOpen) return
    _consoleMsg._sent = true
    const { site = '', signature = '' } = vimo.cfg.settings?.consoleBanner ?? {}
    console.clear()
    console.log(
      [
        'Hi there!',
        '',
        'Looks like you know what you are doing.',
        'Be sure to read our usage terms before going further.',
        'Send us a feedback if you want to know more.',
        site,
        '',
        '---',
        signature,
      ].join('\n'),
    )
  },
}

// The tools make the window smaller when they open.
addEventListener('resize', () => _consoleMsg.send())
// Tools that were open before the start cause no resize.
_consoleMsg.send()

join(vimo, { _consoleMsg })

declare module '../vimo' {
  interface Root {
    _consoleMsg: typeof _consoleMsg
  }
}
