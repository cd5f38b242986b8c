/** Signs the customer out; with the flag only refreshes what the page shows of him. */
export function _signOut(_reboot?: boolean): void {}
