/** Characters that a message needs at least. */
export const leastLength = 100

/** A text of one line, such as a name. */
export const cleanLine = (text: string): string => cleanMessage(text).replace(/\s+/g, ' ')

/** What the customer has written, in whatever language: only signs that nobody can see or type go. */
export const cleanMessage = (text: string): string => text.replace(/[^\P{Cc}\s]/gu, '').trim()
