/** The product that was put into the cart last, until that has been told. */
export const lately: { added?: string } = {}
