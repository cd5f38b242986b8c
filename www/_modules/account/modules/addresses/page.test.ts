import { beforeEach, expect, test, vi } from 'vitest'
import { $ } from '../../../../core/dom'
import { openSite } from '../../../../core/fixture'
import '../../../../core/ui/widgets'
import '../../account'
import { vimo } from '../../../../core/vimo'
import './addresses'
import './page'

beforeEach(() => {
  vi.useFakeTimers()
  return () => vi.useRealTimers()
})

test('an address can be chosen also where the branches come after the page was opened', () => {
  location.hash = '#!/account/addresses'
  document.body.innerHTML = '<div id="Pane-Content"><div class="colwrapper"></div></div>'
  openSite({
    datas: { user: { id: 'u', addresses: { home: { id: 'home', lat: '45', branch: { uid: 'b' } } } } },
    forms: { bindFields: { all() {} } },
    modules: {
      branchs: { _fcts: { userCanView: (id: string) => !!vimo.datas.branchs[id] } },
      system: {
        getAvailableModes: () => [],
        outContent: (html: string) => $('.colwrapper').html(html),
        title: { set() {} },
      },
    },
  })
  vimo.modules.account.addresses.list()
  vi.advanceTimersByTime(1000)
  vimo.datas.branchs = { b: { id: 'b', name: 'Plateau' } }
  vi.advanceTimersByTime(1000)
  expect($('.selectUserAddress')).toHaveLength(1)
})
