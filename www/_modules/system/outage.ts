/** The file that brings the page up to date after an outage, or after somebody has been at another tab. */
export const catchingUp = (): Promise<typeof import('./catchUp')> => import('./catchUp')
