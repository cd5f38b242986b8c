/** What the address of a hosting page, or a framing page, may choose for the customer. */
export interface PageParams {
  branch?: string
  lang?: string
  category?: string
  product?: string
  mode?: string
  duetime?: string | number
}
