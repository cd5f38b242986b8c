import { join } from 'node:path'
import type { CodeSplittingNameFunction } from 'rolldown'
import { defineConfig, type UserConfig } from 'vite'
import { importFetched } from './scripts/importFetched.ts'
import { logPlaces } from './scripts/logPlaces.ts'
import { pageScripts } from './scripts/pageScripts.ts'

const www = join(import.meta.dirname, 'www')

/** In one piece: made from its many modules, the client would share helpers with the system script and wait for it. */
const linkClient = join(import.meta.dirname, 'node_modules/socket.io-client/dist/socket.io.esm.min.js')

type Graph = Parameters<CodeSplittingNameFunction>[1]

/** All that some files bring with them, themselves included. */
function broughtBy(files: string[], graph: Graph): Set<string> {
  const brought = new Set(files.map((file) => join(www, `${file}.ts`)))
  for (const id of brought) for (const one of graph.getModuleInfo(id)?.importedIds ?? []) brought.add(one)
  return brought
}

/**
 * What is used together, or by nearly every screen, by the names of its files: a request for each small one would cost more
 * than it brings.
 */
const together: Record<string, RegExp> = {
  dialog:
    /core.(page|ui.stepper)|account.(addressRecord|charging)|orders.known|checkout.modes|products.added|rules.copy|catering.address|keepSearch|customize.rules.limits/,
  // What every page gets once it shows.
  helpers: /core.rules.whole|core.functions.(accents|outside)|timeSelection|clearPlace|checkout.progress/,
  // What a form does while it is filled in.
  input: /core.forms.(input|maskFields|status|submit)/,
  outage:
    /core.socket.orders|categories.(changes|ownPages)|products.(newPicture|overrides)|system.(catchUp|loop)|deviceBlocked|journey.(held|unsent)|downtime.(dialog|template)/,
  infos:
    /changelog|system.(developperDialog|legal|pages)|signin.legal|products.legend|branchs.(hoursDialog|newMenu|offline|timeDialog)|btnsCheck.unserved/,
  // What a customer chooses, and who he is.
  modes: /home.(choices|kioskPage|modePage|results|modules.namePrompt)/,
  signup: /signup|signin.(fcts|forms|passwordReset|search|social)/,
  customer: /account.(cardRecords|messages|pages)/,
  wallet: /loyalty|account.(refill|wallet|modules.(balanceRefill|cards.(cards|fcts|template|tiles)|prepaid))/,
  // His order.
  wholeOrder:
    /btnsCheck.(causes|meals|reasons|template)|cart.(rules.display|modules.update.(badges|howTo|pages|people))|complements.(gate|scss)/,
  orderRows: /cart.(template|rowTemplate)|lastOrdered|recentOrders/,
  shipping: /shipping|update.calculator/,
  productPages: /customize.(productScreen|rules.builder|favorites.(adding|fcts))/,
  afterOrder: /_modules.orders|checkout.(kioskHost|modules.results.fcts)/,
  // What else comes from others, or from the device.
  maps: /core.(maps|functions.distances)|home.branchMap/,
  dates: /core.(time|functions.language).dates|dayjs.(dayjs|locale|plugin.(localized|utc))/,
  report: /errorTracker.(report|service)|featureTests|core.remoteLog/,
  devices: /core.mobile.(barcodes|files|nfc|push|wifi)|battery.(alarm|sound)|inhouse.inhouse|system.(fcts|update)/,
}

/** What the pieces share with further screens, such as the hours of branches, isn't theirs alone. */
const ofPieces = new RegExp(
  `_modules.(${[
    'account.modules.addresses',
    'branchs.(rows|zones)',
    'btnsCheck',
    'cart',
    'categories',
    'home',
    'products',
    'promos',
    'shipping',
    'signin',
    'signup',
  ].join('|')})|core.(abroad|catalogue|names|templates.lists)`,
)

/**
 * The piece in which a file loads: one large piece weighs less, and is there sooner, than many. The first one that brings
 * a file has it. What else there is stays by itself, or with the one screen that needs it.
 */
function pieces(): CodeSplittingNameFunction {
  let all: [string, Set<string>][] | undefined
  const find = (graph: Graph): [string, Set<string>][] => {
    const order = broughtBy(['_modules/cart/order'], graph)
    // The page of a product and that of the promotions show before there is an order.
    const pages = broughtBy(['_modules/products/customize/form/form', '_modules/promos/page'], graph)
    return [
      ['vimo', broughtBy(['core/main'], graph)],
      // Sites that take guests begin with the page of the sign-in, others with one that adds the search for a branch. What
      // that search shares with all later forms is small.
      ['start', broughtBy(['_modules/signin/page', 'core/forms/masks'], graph)],
      ['startPage', broughtBy(['_modules/home/startPage'], graph)],
      ['dishes', broughtBy(['_modules/products/dishes'], graph)],
      ['menu', broughtBy(['_modules/products/menu'], graph)],
      ['rules', new Set([...order].filter((id) => pages.has(id)))],
      ['order', order],
      // The sign-in page leads to both.
      ['addresses', broughtBy(['_modules/cart/modules/selectAddress/page', '_modules/signup/newcomers'], graph)],
    ]
  }
  return (id, graph) => {
    all ??= find(graph)
    const name = all.find(([, brought]) => brought.has(id))?.[0]
    if (name === 'vimo' || name === 'start' || (name && ofPieces.test(id))) return name
    return Object.keys(together).find((name) => together[name]!.test(id)) ?? null
  }
}

const config: UserConfig = defineConfig({
  root: www,
  base: './',
  publicDir: 'public',
  plugins: [importFetched(), logPlaces(), pageScripts()],
  resolve: { alias: { 'socket.io-client': linkClient } },
  cacheDir: join(import.meta.dirname, '.cache/vite'),
  build: {
    outDir: process.env.OUT_DIR || join(import.meta.dirname, 'dist'),
    emptyOutDir: true,
    target: 'es2022',
    assetsInlineLimit: 2048,
    chunkSizeWarningLimit: 1000,
    rolldownOptions: {
      // The page has the second sheet fetched by itself.
      input: [join(www, 'index.html'), join(www, 'styles/rest.scss')],
      output: {
        entryFileNames: 'system/vimo-[hash].js',
        codeSplitting: {
          includeDependenciesRecursively: false,
          groups: [{ name: pieces(), debugName: 'pieces' }],
        },
        chunkFileNames: 'system/[name]-[hash].js',
        assetFileNames: ({ names }) => `system/${/\.css$/.test(names[0] ?? '') ? 'vimo' : '[name]'}-[hash][extname]`,
      },
    },
  },
})

export default config
