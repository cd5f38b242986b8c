declare module '../../core/vimo' {
  interface Functions {
    /**
     * Decides whether the customer may go on towards the checkout and enables or blocks the order buttons.
     * With the second flag it gives the codes of what stands in the way.
     */
    btnsCheck(debug: boolean, returnLength: true): string[]
    btnsCheck(debug?: boolean): void
  }
}

export {}
