import { expect, test } from 'vitest'
import { field, openPage, put } from '../../core/forms/fixture'
import { render, template } from '../../core/templates'
import '../../core/templates/builders'
import '../../core/templates/root'
import '../../core/ui/overlays'
import { vimo } from '../../core/vimo'
import './bugs'

test('the answer to a report takes nothing from the next one, which somebody is writing by then', () => {
  openPage()
  put(render('bugs', () => template.bugs.show(), {}))
  field('bugs.form.message').value = 'Another one'
  vimo.modules.bugs.routeEvent({ module: 'bugs', action: 'report', datas: { result: 'success' } })
  expect([field('bugs.form.message').value, field('bugs.form.message').disabled]).toEqual(['Another one', false])
})
