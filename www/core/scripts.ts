const loads = new Map<string, Promise<boolean>>()

/**
 * Loads a script into the page: true once it has run, false when it failed or didn't come in time. Everybody who asks
 * for the same address shares one load; after a failure the next call tries again.
 */
export function loadScript(address: string, limit = 20_000): Promise<boolean> {
  const running = loads.get(address)
  if (running) return running
  const load = new Promise<boolean>((resolve) => {
    const script = document.createElement('script')
    const end = (loaded: boolean): void => {
      clearTimeout(timer)
      script.onload = script.onerror = null
      if (!loaded) {
        script.remove()
        loads.delete(address)
      }
      resolve(loaded)
    }
    const timer = setTimeout(end, limit, false)
    script.onload = () => end(true)
    script.onerror = () => end(false)
    script.src = address
    document.head.append(script)
  })
  loads.set(address, load)
  return load
}
