import { vimo } from '../../core/vimo'

export interface CategoriesModule {
  /** The branch whose menu a branch uses. */
  _branch(branch: string): string
  /** Takes the category navigation off the page. */
  hide(): void
  /** False when it has gone back by itself. */
  _back(): boolean
  /** The buttons that open and close the category navigation. */
  jPanel: { set(): void }
  /** Fades out the background of a category. */
  removeBGImage(cback?: () => void): void
  /** Shows the categories of the chosen branch. */
  load?(): void
}

declare module '../../core/vimo' {
  interface Modules {
    categories: CategoriesModule
  }
}

vimo.modules.categories = {} as CategoriesModule
