// A host page: it frames the client, tells it what to do and shows what both say.
import { connect, WindowMessenger } from '/host/penpal.js'

const frame = document.getElementById('frame')
const form = document.getElementById('client')
const messages = document.getElementById('messages')
let client
let connection

function note(message, sent) {
  const line = document.createElement('li')
  line.className = sent ? 'sent' : ''
  // Text is shown as it came and anything else as JSON. As `textContent`, markup in a message
  // stays visible text.
  line.textContent = typeof message === 'string' ? message : JSON.stringify(message)
  messages.prepend(line)
}

/**
 * The message is listed even while no client is connected; the call itself is then skipped. The
 * client takes JSON text, not an object.
 */
function send(message) {
  note(message, true)
  client?.msg(JSON.stringify(message))
}

/** Shows the client in one of its settings and opens a channel to it. */
function show(page) {
  // "/phone" becomes "phone" and "/" becomes an empty setting, which hides both the phone's and
  // the kiosk's controls.
  const setting = page.slice(1)
  for (const button of document.querySelectorAll('#settings button'))
    button.setAttribute('aria-pressed', button.dataset.page === page)
  document.getElementById('shell').hidden = setting !== 'phone'
  document.getElementById('battery').hidden = setting !== 'kiosk'
  frame.className = setting
  // The old channel has to go before the frame gets its new page, and clearing `client` keeps
  // `send` from calling the page that is leaving.
  connection?.destroy()
  client = undefined
  frame.src = page
  connection = connect({
    messenger: new WindowMessenger({ remoteWindow: frame.contentWindow, allowedOrigins: [location.origin] }),
    methods: { msg: (text) => note(text) },
  })
  // Changing the setting before the channel is open makes this promise fail. The empty handler
  // keeps that from surfacing as an unhandled rejection.
  connection.promise.then(
    (remote) => {
      client = remote
    },
    () => {},
  )
}

function buttons(section, actions, act) {
  const place = document.querySelector(`#${section} p`)
  for (const [label, action] of Object.entries(actions)) {
    const button = document.createElement('button')
    button.type = 'button'
    button.textContent = label
    button.addEventListener('click', () => act(action))
    place.append(button)
  }
}

form.addEventListener('submit', (event) => {
  event.preventDefault()
  // The pressed button carries "module/action", and the action also picks the payload: `mode`
  // sends only the chosen mode, `setParams` three fields. For an action without an entry, JSON
  // leaves `datas` out.
  const [module, action] = event.submitter.dataset.message.split('/')
  const { branch, mode, duetime } = Object.fromEntries(new FormData(form))
  const datas = {
    setParams: { branch, mode, duetime },
    mode,
    duetime,
    address: { full: '4455, rue Fabre, Montréal', city: 'Montréal', zipcode: 'H2J 3V2', lat: 45.531, lng: -73.5779 },
  }
  send({ module, action, datas: datas[action] })
})
document.getElementById('settings').addEventListener('click', ({ target }) => {
  // Clicks between the buttons land here too, but their target has no page.
  if (target.dataset.page) show(target.dataset.page)
})
document.getElementById('clear').addEventListener('click', () => messages.replaceChildren())

/**
 * The first entry names the method and the rest are its arguments: `['table', 12]` calls
 * `standIn.table(12)`. The window is looked up at each click, so the call reaches the page now in
 * the frame.
 */
const askStandIn = ([name, ...values]) => frame.contentWindow.standIn[name](...values)
buttons(
  'shell',
  {
    'Hold a tag to it': ['tag'],
    'Tap a push message': ['push'],
    'Lay the code of table 12 under its camera': ['table', 12],
    'Carry it to Vancouver': ['move', 49.2665, -123.1527],
    'Lose the network': ['network', 'none'],
    'Use mobile data': ['network', '4g'],
    'Use wifi': ['network', 'wifi'],
    'Go to the background': ['pause'],
    'Come back': ['resume'],
    'Press back': ['back'],
  },
  askStandIn,
)
buttons(
  'battery',
  {
    '35 %': ['battery', 0.35],
    '29 %': ['battery', 0.29],
    '8 %': ['battery', 0.08],
    'Plug it in': ['battery', 0.6, true],
  },
  askStandIn,
)

/**
 * The rest of the module waits for this answer, the first `show` included.
 */
const { branches, acts, ways, way } = await (await fetch('/host/choices.json')).json()
for (const { id, name } of branches) form.elements.branch.add(new Option(name, id))
const next = document.getElementById('way')
// The fourth argument selects the way that the server is using now, so reloading this page does
// not misstate it.
for (const name of ways) next.add(new Option(name, name, false, name === way))
next.addEventListener('change', () => fetch(`/host/way/${encodeURIComponent(next.value)}`, { method: 'POST' }))

let listed
/** The newest first. */
async function listHeard() {
  const answer = await (await fetch('/host/heard.json')).text()
  // An unchanged answer leaves the list alone instead of rebuilding it every 1.5 seconds.
  if (answer === listed) return
  listed = answer
  const lines = JSON.parse(answer)
    .reverse()
    .map(({ service, words }) => {
      const line = document.createElement('li')
      const name = document.createElement('b')
      name.textContent = service
      line.append(name, ` ${typeof words === 'string' ? words : JSON.stringify(words)}`)
      return line
    })
  document.getElementById('noneHeard').hidden = lines.length > 0
  document.getElementById('heard').replaceChildren(...lines)
}
// A failed request is ignored because some acts take the server away; the next round asks again.
setInterval(() => listHeard().catch(() => {}), 1500)
buttons('server', acts, (act) => fetch(`/host/do/${act}`, { method: 'POST' }))
show('/')
