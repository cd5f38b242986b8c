import { vimo } from '../vimo'

export const mobile = {
  pushNotifications: {
    /** Registers the phone for push messages, and opens what a tapped one names. */
    start(): void {},
  },
  ui: {
    hideStatusBar(): void {},
  },
}

vimo.mobile = mobile

declare module '../vimo' {
  interface Root {
    mobile: typeof mobile
  }
}
