import { vimo } from '../vimo'

const isGranted = (): boolean => 'Notification' in globalThis && Notification.permission === 'granted'

/** Notices outside the page, as the browser shows them. */
export const notifications = {
  /** Asks the customer's leave; the page waits behind a veil for his answer. */
  async grant(): Promise<boolean> {
    if ('Notification' in globalThis && Notification.permission === 'default') {
      vimo.blockUI({ noSpinner: true })
      await Notification.requestPermission().catch(() => {})
      vimo.unblockUI()
    }
    return isGranted()
  },

  send(title: string, options?: NotificationOptions, onClick?: () => void): void {
    if (isGranted()) new Notification(title, options).onclick = onClick ?? null
  },
}

vimo.ui.notifications = notifications

declare module '../vimo' {
  interface UiGroup {
    notifications: typeof notifications
  }
}
