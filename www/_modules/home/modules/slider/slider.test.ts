/*
 * Renders the slider in a language that has slides, then in one that has none, and expects the
 * place to be emptied and hidden again.
 */
import { expect, test } from 'vitest'
import { $ } from '../../../../core/dom'
import { openSite } from '../../../../core/fixture'
import '../../../../core/functions/language'
import { vimo } from '../../../../core/vimo'
import '../../home'
import './slider'

test('pictures for readers of one language make way when somebody takes another one', () => {
  document.body.innerHTML = '<div class="homePageSlider hidden"></div>'
  // Slides are kept by language; French has no entry here, which makes the second render hide.
  const slides = { en_CA: [{ name: 'Summer', bgImage: 'a' }] }
  // The stub for outContent writes the markup straight into the place, so the slides can be
  // counted.
  openSite({
    layout: { outContent: (place: JQuery, html: string) => place.html(html) },
    modules: { products: { getImageUrl: (id: string) => id } },
    datas: { options: { design: { homePage: { slider: { configs: { slides } } } } } },
  })
  const { slider } = vimo.modules.home
  slider.render()
  expect($('.homePageSlider .slide').length).toBe(1)
  vimo.cfg.language = 'fr_CA'
  slider.render()
  expect($('.homePageSlider').is('.hidden:empty')).toBe(true)
})
