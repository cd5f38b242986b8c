// The server is written by others: `null` stands for nothing, and a number for a text. What comes from there is read as it
// is meant, once, where it enters.

/** What is a text, wherever it stands. */
const texts = new Set(
  'id parent clientid divisionid branchid productid orderid name defaultname firstname lastname description label alias phone tollfree mobile cellulaire phone_work number email stnumber street apartment apt city zipcode near note en_CA fr_CA'.split(
    ' ',
  ),
)

/** What isn't there has no field. In a list it keeps its place: others may go by their positions. */
function empty(record: Record<string, unknown>, name: string): void {
  if (!Array.isArray(record)) delete record[name]
  else record[name] = record.some((one) => typeof one === 'object' && one) ? {} : ''
}

/** Reads a record as it is meant, in place, with those in it so many levels deep. */
export function mend<Value>(value: Value, depth = 20): Value {
  if (typeof value !== 'object' || !value) return value
  const record = value as Record<string, unknown>
  for (const name in record) {
    const field = record[name]
    if (field === null) empty(record, name)
    else if (typeof field === 'number') {
      if (texts.has(name)) record[name] = String(field)
    } else if (depth) mend(field, depth - 1)
  }
  return value
}
