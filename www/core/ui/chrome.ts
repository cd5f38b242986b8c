import type { ImageInfos } from '../records'

/** What the image template takes to show a logo. */
export interface LogoImage {
  imageid: string
  imageInfos: ImageInfos
  opacity: number
  spinner: boolean
}

export interface LogoOptions {
  /** The site's logo, whatever the branch. */
  forceMain?: boolean
  idOnly?: boolean
}

declare module '../vimo' {
  interface Layout {
    nav: { _do(): void }
    /** The logo that the page shows now; null when there is none. */
    getLogo(options: LogoOptions & { idOnly: true }): string | null
    getLogo(options?: LogoOptions): LogoImage | null
    /** Shows the logo in the container when it has the class `logo`, else in every element of that class inside it. */
    setLogo(container?: string | Element | JQuery): void
    /** Resizes the window so that the page gets this size. */
    resizeViewPort(width: number, height: number): void
  }
  interface Functions {
    /** Goes back one page, unless the page's module knows better. */
    back(): void
    /** Warns below a password field while caps lock is on. */
    capslock(field: Element | JQuery): void
    scroller(): void
  }
  interface Root {
    clock: { show(element: Element | JQuery): void }
  }
}
