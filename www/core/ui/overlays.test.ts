import { beforeEach, expect, test, vi } from 'vitest'
import { $ } from '../dom'
import { openSite } from '../fixture'
import { blockUI, loadingOverlay, unblockUI } from './overlays'

beforeEach(() => {
  let id = 0
  const nothing = vi.fn()
  openSite({
    cfg: { cdn: { userContent: '/content' } },
    microtime: () => ++id,
    forms: { bindFields: { all: nothing } },
    ui: { uniform: { init: nothing }, portlets: { sortable: nothing } },
    functions: { language: { parseLocales: nothing } },
  })
  $('body').html(
    '<div id="loadingOverlay" style="display: none"><div class="messages"></div></div><div id="box"></div>',
  )
})

const texts = (): string => $('#loadingOverlay .messages').text()
const locked = (): boolean => $('body').hasClass('modal-open')

test('the loading overlay stays until its last message is gone', async () => {
  const first = loadingOverlay.show('one')
  const second = loadingOverlay.msg('two', true)
  loadingOverlay.hide(first)
  expect([texts(), locked()]).toEqual(['two', true])
  loadingOverlay.hide()
  loadingOverlay.hide(99)
  expect([texts(), locked()]).toEqual(['two', true])
  loadingOverlay.msg('three')
  expect(texts()).toBe('three')
  loadingOverlay.hide(second)
  expect(texts()).toBe('three')
  loadingOverlay.hide(second + 1)
  expect([texts(), locked()]).toEqual(['', false])

  // Asked for again while it slides away.
  loadingOverlay.show()
  await new Promise((resolve) => setTimeout(resolve))
  expect($('#loadingOverlay').css('display')).not.toBe('none')
})

test('the busy overlay covers one element until it is lifted', () => {
  const box = $('#box')
  const options = { target: box, boxed: true, opacity: 0 }
  blockUI(options)
  blockUI(options)
  expect(box.children('.blockUI').length).toBe(1)
  expect(box.hasClass('blockUIEnabled')).toBe(true)
  expect(box.find('.blockOverlay').css('opacity')).toBe('0.05')
  expect(box.find('img').attr('src')).toBe('/content/assets/css/img/loading-spinner-grey.gif')
  expect(box.find('.loading-message-boxed [vimo-lang="system.loading.spinner"]').length).toBe(1)
  blockUI()
  unblockUI(box)
  expect([box.attr('class'), box.get(0)?.style.position, box.html()]).toEqual(['', '', ''])
  expect($('body > .blockPage').length).toBe(1)
  unblockUI()
  expect($('.blockUI').length).toBe(0)
})
