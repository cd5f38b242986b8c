import { vimo } from '../../core/vimo'
import './template'

export interface HomeModule {
  show(parts?: string[]): void
  /** Goes to the merchant's own start page; true when there is one. With the flag it only names the page. */
  redirect(returnURI: true): string | false
  redirect(returnURI?: false): boolean
  slider?: { init(): void }
}

declare module '../../core/vimo' {
  interface Modules {
    home: HomeModule
  }
}

vimo.modules.home = {} as HomeModule
