import { renderSVG } from 'uqr'

/** A text as a square that telephones read: `size` pixels, and legible with a scratch. */
export function codeOf(text: string, size: number): SVGElement {
  const holder = document.createElement('div')
  holder.innerHTML = renderSVG(text, { ecc: 'H', border: 0 })
  const code = holder.querySelector('svg')!
  for (const side of ['width', 'height']) code.setAttribute(side, String(size))
  return code
}
