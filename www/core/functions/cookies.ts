import { vimo } from '../vimo'

/** Cookies go to the whole server, so that they accompany the link as well as the page. */
const cookies = {
  /** Without a lifetime in days the cookie ends with the browser's session. */
  write(name: string, value: string, days?: number): void {
    const age = days === undefined ? '' : `; max-age=${days * 86_400}`
    const secure = location.protocol === 'https:' ? '; secure' : ''
    try {
      // biome-ignore lint/suspicious/noDocumentCookie: the Cookie Store API is missing in the web views of older phones
      document.cookie = `${name}=${encodeURIComponent(value)}; path=/; samesite=lax${age}${secure}`
    } catch {
      // A page in a frame may be refused cookies; the server knows its session without them.
    }
  },

  erase(name: string): void {
    cookies.write(name, '', 0)
  },
}
vimo.functions.cookies = cookies

declare module '../vimo' {
  interface Functions {
    cookies: typeof cookies
  }
}
