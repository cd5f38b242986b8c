/** Menus of which no product says whether it is a meal: each one is. */
export const unmarkedMenus = new Set<string>()
