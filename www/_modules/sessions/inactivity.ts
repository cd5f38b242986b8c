export const inactivityTimer = {
  /** Starts the kiosk's idle time anew. */
  set(): void {},
  /** Hands the kiosk to the next customer; by force also while an order is being sent. */
  _do(_force?: boolean): void {},
}
