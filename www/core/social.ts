import { loadScript } from './scripts'
import { vimo } from './vimo'

/** What a social network tells of somebody. */
export interface SocialProfile {
  id?: string
  email?: string
  first_name?: string
  last_name?: string
  birthday?: string
  [field: string]: unknown
}

type Heard = (event?: { network?: string; authResponse?: { access_token: string } }) => void

/** What the client expects of the script that signs people in at social networks. */
interface SocialClient {
  init(applications: Record<string, string>): void
  /** Fails with what the network says when somebody refuses or gives up. */
  login(network: string, options: { scope: string }): Promise<unknown>
  logout(network: string): Promise<unknown>
  /** The event "login" tells who has signed in. */
  on(event: 'login', heard: Heard): void
  off(event: 'login', heard: Heard): void
  read(network: string, path: '/me'): Promise<SocialProfile>
}

/** The deployment has an application at the network; inside the phone app there is no way to its page. */
export const hasSocialLogin = (): boolean => !vimo.cfg.mobile && Boolean(vimo.cfg.settings?.socialLogin?.script)

const present = (): SocialClient | undefined => (globalThis as { socialLogin?: SocialClient }).socialLogin

async function client(): Promise<SocialClient> {
  const loaded = present()
  if (loaded) return loaded
  const { script = '', applications = {} } = vimo.cfg.settings?.socialLogin ?? {}
  await loadScript(new URL(script, location.href).href)
  const social = present()
  if (!social) throw new Error('The social login could not be loaded')
  social.init(applications)
  return social
}

/** Ends the last try: a closed window may tell nothing, and what the next one brings would count twice. */
let giveUp = (): void => {}

/** Signs somebody in at a network. Gives what it tells of him, with the token by which the server can ask it too. */
export async function signInAt(network: string): Promise<{ profile: SocialProfile; token: string }> {
  const social = await client()
  giveUp()
  return new Promise((resolve, reject) => {
    const leave = (error: unknown): void => {
      social.off('login', heard)
      reject(error)
    }
    giveUp = () => leave(new Error('Another try has begun'))
    const heard: Heard = (event) => {
      if (!event?.authResponse) return
      social.off('login', heard)
      const token = event.authResponse.access_token
      social.read(event.network ?? network, '/me').then((profile) => resolve({ profile, token }), leave)
    }
    social.on('login', heard)
    social.login(network, { scope: 'basic, email, birthday, friends' }).catch(leave)
  })
}

export const signOutAt = async (network: string): Promise<unknown> => (await client()).logout(network)

declare module './config' {
  interface Settings {
    /** The script that signs people in at social networks, and the deployment's application at each of them. */
    socialLogin?: { script: string; applications: Record<string, string> }
  }
}
