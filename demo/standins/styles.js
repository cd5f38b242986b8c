// Stands in for the development client, which would look for a socket: it only puts style sheets into the page.
const sheets = new Map()

export function updateStyle(id, css) {
  if (!sheets.has(id)) sheets.set(id, document.head.appendChild(document.createElement('style')))
  sheets.get(id).textContent = css
}
export function removeStyle(id) {
  sheets.get(id)?.remove()
  sheets.delete(id)
}
export const createHotContext = () => ({ accept() {}, dispose() {}, prune() {} })
export const injectQuery = (address) => address
