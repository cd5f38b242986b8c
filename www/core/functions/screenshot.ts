import { vimo } from '../vimo'

export interface Screenshot {
  name: string
  /** The image as a data address. */
  screenshot: string
}

/** The phone shell's screenshot plug-in. */
interface ShellCamera {
  URI(answer: (error: unknown, result?: { URI?: string }) => void, quality?: number): void
}

const shellCamera = (): ShellCamera | undefined => (navigator as { screenshot?: ShellCamera }).screenshot

function fileName(): string {
  const now = new Date()
  const parts = [now.getMonth() + 1, now.getDate(), now.getHours() % 12 || 12, now.getMinutes(), now.getSeconds()]
  return `screenshot_${[now.getFullYear(), ...parts.map((part) => String(part).padStart(2, '0'))].join('-')}.png`
}

export const screenshot = {
  /** Takes a picture of the screen, or of one element where no phone shell does it. Without a picture nobody is called. */
  async get(options: { element?: HTMLElement } | undefined, callback: (picture: Screenshot) => void): Promise<void> {
    const name = fileName()
    try {
      const camera = shellCamera()
      if (camera) {
        camera.URI((error, result) => {
          if (error) console.error(error)
          else if (result?.URI) callback({ name, screenshot: result.URI })
        })
        return
      }
      const { domToPng } = await import('modern-screenshot')
      callback({ name, screenshot: await domToPng(options?.element ?? document.body) })
    } catch (error) {
      console.error(error)
    }
  },
}

vimo.functions.screenshot = screenshot

declare module '../vimo' {
  interface Functions {
    screenshot: typeof screenshot
  }
}
