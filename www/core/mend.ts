// The server is written by others: `null` stands for nothing, and a number for a text. What comes from there is read as it
// is meant, once, where it enters.

/** Names of the fields that hold a text in every record, even when a number has come. */
const texts = new Set(
  'id parent clientid divisionid branchid productid orderid name defaultname firstname lastname description label alias phone tollfree mobile cellulaire phone_work number email stnumber street apartment apt city zipcode near note en_CA fr_CA'.split(
    ' ',
  ),
)

/** Removes a field that holds `null`. In a list its place stays, for others may go by their positions. */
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
