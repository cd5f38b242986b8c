import { vimo } from '../vimo'

export const messages = {
  /** Shows, refreshes and removes the banners of the server's system messages. */
  process(_force?: boolean): boolean {
    return false
  },
}

vimo.layout.messages = messages

declare module '../vimo' {
  interface Layout {
    messages: typeof messages
  }
}
