/*
 * Opens the address page on a small made-up site and moves the clock by hand. It checks that the
 * list waits for the branches, and that a message from the server redraws it.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { $ } from '../../../../core/dom'
import { openSite } from '../../../../core/fixture'
import '../../../../core/ui/widgets'
import '../../account'
import { vimo } from '../../../../core/vimo'
import { receive } from '../../messages'
import './addresses'
import './page'

beforeEach(() => {
  vi.useFakeTimers()
  // Vitest runs a returned function after each test, so the real clock is back for the next one.
  return () => vi.useRealTimers()
})

test('an address can be chosen also where the branches come after the page, and moves to another one with its branch', () => {
  location.hash = '#!/account/addresses'
  document.body.innerHTML = '<div id="Pane-Content"><div class="colwrapper"></div></div>'
  openSite({
    datas: { user: { id: 'u', addresses: { home: { id: 'home', lat: '45', branch: { uid: 'b' } } } } },
    forms: { bindFields: { all() {} } },
    modules: {
      branchs: { _fcts: { userCanView: (id: string) => !!vimo.datas.branchs[id] } },
      cart: { side: { selectedAddress() {} } },
      system: {
        getAvailableModes: () => [],
        outContent: (html: string) => $('.colwrapper').html(html),
        title: { set() {} },
      },
    },
  })
  vimo.modules.account.addresses.list()
  vi.advanceTimersByTime(1000)
  // Until now isReady had no branches to go by. With b known, userCanView accepts the address's
  // branch and its row can be chosen.
  vimo.datas.branchs = { b: { id: 'b', name: 'Plateau' } }
  vi.advanceTimersByTime(1000)
  expect($('.selectUserAddress')).toHaveLength(1)

  // After an outage the server tells them anew.
  vimo.datas.branchs.far = { id: 'far', name: 'Lévis' }
  // Same id but another branch, so the row has to be drawn anew to show it.
  const datas = { home: { id: 'home', lat: '46', branch: { uid: 'far' } } }
  receive({ module: 'account', action: 'getAddresses', datas })
  expect($('.addressItemRow').attr('data-branch')).toBe('far')
})
