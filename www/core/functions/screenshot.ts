import { fetchPart } from '../parts'
import { vimo } from '../vimo'

export interface Screenshot {
  name: string
  /** The image as a data address. */
  screenshot: string
}

const screenshot = {
  /**
   * Takes a picture of the screen, or of one element where no phone shell does it. What was typed into fields for
   * passwords and cards isn't in it. Without a picture nobody is called.
   */
  async get(options: { element?: HTMLElement } | undefined, callback: (picture: Screenshot) => void): Promise<void> {
    try {
      const { takePicture } = await fetchPart(() => import('./camera'))
      callback(await takePicture(options?.element))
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
