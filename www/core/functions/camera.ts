import { domToCanvas } from 'modern-screenshot'
import { isSecretName } from '../mask'
import type { Screenshot } from './screenshot'

/** The phone shell's screenshot plug-in. */
interface ShellCamera {
  URI(answer: (error: unknown, result?: { URI?: string }) => void, quality?: number): void
}

/** Longest data address that a picture may have: the link closes on larger messages. */
const longest = 700_000
/** Milliseconds after which a shell that doesn't answer has taken no picture. */
const patience = 5000

const shellCamera = (): ShellCamera | undefined => (navigator as { screenshot?: ShellCamera }).screenshot

export async function takePicture(element: Element = document.body): Promise<Screenshot> {
  const name = fileName()
  const camera = shellCamera()
  return { name, screenshot: await (camera ? photograph(camera) : draw(element)) }
}

function fileName(): string {
  const now = new Date()
  const parts = [now.getMonth() + 1, now.getDate(), now.getHours() % 12 || 12, now.getMinutes(), now.getSeconds()]
  return `screenshot_${[now.getFullYear(), ...parts.map((part) => String(part).padStart(2, '0'))].join('-')}.png`
}

/** The fields whose content nobody else may see: passwords, and the cards of banks, loyalty programmes and gifts. */
function secretFields(within: ParentNode): HTMLElement[] {
  return [...within.querySelectorAll<HTMLInputElement>('input, textarea, select')].filter((field) => {
    return (
      field.type === 'password' ||
      /\bcc-|password/.test(field.autocomplete) ||
      /(^|\.)(account|cc\w*)$/i.test(field.name) ||
      isSecretName(field.name)
    )
  })
}

/**
 * Pictures are drawn from markup, where boxes, lists and longer texts stand in their first state: the copy of each field
 * gets the state that the customer has left. It bears the field's value; that of a secret field has none.
 */
function prepare(copy: Node): void {
  const page = copy as Element
  const valueIn = (field: Element): string => field.getAttribute('value') ?? ''
  for (const field of secretFields(page)) field.setAttribute('value', '')
  for (const text of page.querySelectorAll('textarea')) text.textContent = valueIn(text)
  for (const box of page.querySelectorAll<HTMLInputElement>('[type="checkbox"], [type="radio"]'))
    box.toggleAttribute('checked', box.checked)
  for (const option of page.querySelectorAll('option'))
    option.toggleAttribute('selected', option.value === valueIn(option.closest('select') ?? option))
}

async function draw(element: Element): Promise<string> {
  const canvas = await domToCanvas(element, { onCloneNode: prepare })
  let picture = canvas.toDataURL()
  for (let scale = 0.7; picture.length > longest && scale > 0.05; scale *= 0.7) picture = shrink(canvas, scale)
  return picture
}

function shrink(source: HTMLCanvasElement, scale: number): string {
  const canvas = document.createElement('canvas')
  canvas.width = source.width * scale
  canvas.height = source.height * scale
  canvas.getContext('2d')?.drawImage(source, 0, 0, canvas.width, canvas.height)
  return canvas.toDataURL()
}

/** The shell takes what is on the screen: for that moment the secret fields and the payment services' frames are gone. */
async function photograph(camera: ShellCamera): Promise<string> {
  const hidden = [...secretFields(document), ...document.querySelectorAll('iframe')]
  const styles = hidden.map((element) => element.style.cssText)
  // An element without opacity keeps the focus, and the phone its keyboard.
  for (const { style } of hidden) style.cssText += '; opacity: 0 !important; transition: none !important'
  try {
    await new Promise((painted) => requestAnimationFrame(() => requestAnimationFrame(painted)))
    return await new Promise<string>((resolve, reject) => {
      setTimeout(reject, patience, new Error('The shell took no picture.'))
      camera.URI((error, result) => (result?.URI && !error ? resolve(result.URI) : reject(error)))
    })
  } finally {
    hidden.forEach((element, index) => {
      element.style.cssText = styles[index]!
    })
  }
}
