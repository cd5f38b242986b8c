import { vimo } from '../../core/vimo'

export const battery = {
  init(): void {},
  changed(_status?: unknown): void {},
}

vimo.battery = battery

declare module '../../core/vimo' {
  interface Root {
    battery: typeof battery
  }
}
