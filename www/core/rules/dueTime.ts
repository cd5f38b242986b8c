/** "asap", or minutes since midnight: the due times that somebody outside may choose for the customer. */
export function isDueTime(value: unknown): value is string | number {
  return value === 'asap' || (/^\d{1,4}$/.test(String(value)) && Number(value) <= 1440)
}
