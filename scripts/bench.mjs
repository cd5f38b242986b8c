// npm run bench: how long the client's busiest steps take, in the real browser. Prints figures, judges nothing.
import { chromium as browserPath } from './setup.mjs'
import { openSources } from './sources.mjs'

const { vite, start } = await openSources()
const { chromium } = await import('playwright-core')
const demo = await start()
const browser = await chromium.launch({ executablePath: browserPath() })
try {
  const page = await browser.newPage()
  await page.goto(demo.url)
  await page.waitForFunction(() => globalThis.vimo?.cfg?.language && vimo.datas.products)
  const { pass, direct } = await page.evaluate(renderTexts)
  console.log('200 product rows with a name, a price and a tooltip each:')
  console.log(`  the rendering pass     ${pass.toFixed(3)} ms`)
  console.log(`  the same texts set     ${direct.toFixed(3)} ms`)
  console.log(`  ratio                  ${(pass / direct).toFixed(2)}`)
} finally {
  await browser.close()
  await demo.stop()
  await vite.close()
}

/** Runs in the page. Medians, with both ways taking turns, so that neither gets the quieter machine. */
function renderTexts() {
  const { language } = vimo.functions
  const list = document.createElement('ul')
  const finished = []
  for (let number = 0; number < 200; number++) {
    const id = `bench-${number}`
    const name = `Product ${number}`
    vimo.datas.products[id] = { id, locales: { en_CA: { name }, fr_CA: { name } } }
    const row = document.createElement('li')
    row.innerHTML = `<span vimo-lang="vimo.datas.products.${id}.locales.%LANG%.name"></span>
      <b vimo-lang-price="${number / 4}"></b>
      <i vimo-lang-tooltip="products.stock.inStock" data-toggle="tooltip"></i>`
    list.append(row)
    finished.push([name, `$${(number / 4).toFixed(2)}`, 'In stock'])
  }
  document.body.append(list)
  const setDirectly = () => {
    for (let number = 0; number < 200; number++) {
      const [name, price, tooltip] = list.children[number].children
      const texts = finished[number]
      name.textContent = texts[0]
      price.textContent = texts[1]
      tooltip.setAttribute('data-original-title', texts[2])
    }
  }
  const rounds = 100
  const turns = 20
  const ways = { pass: () => language.parseLocales(list), direct: setDirectly }
  const times = { pass: [], direct: [] }
  for (let round = 0; round < rounds; round++)
    for (const [way, run] of Object.entries(ways)) {
      const began = performance.now()
      for (let turn = 0; turn < turns; turn++) run()
      times[way].push((performance.now() - began) / turns)
    }
  list.remove()
  const median = (values) => values.sort((one, other) => one - other)[Math.floor(values.length / 2)]
  return { pass: median(times.pass), direct: median(times.direct) }
}
