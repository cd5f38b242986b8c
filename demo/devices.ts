import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Content } from './content'
import { areas } from './merchant/places'
import { streets } from './merchant/streets'
import { standIn } from './pages'

/** Two falling notes in place of the sound of a low battery. */
function lowBattery(): Buffer {
  const rate = 8000
  const samples = rate * 0.7
  const wave = Buffer.alloc(44 + samples, 128)
  wave.write('RIFF\0\0\0\0WAVEfmt ', 'latin1')
  wave.writeUInt32LE(36 + samples, 4)
  wave.writeUInt32LE(16, 16)
  // Uncompressed, one channel.
  wave.writeUInt16LE(1, 20)
  wave.writeUInt16LE(1, 22)
  wave.writeUInt32LE(rate, 24)
  wave.writeUInt32LE(rate, 28)
  // One byte for each sample.
  wave.writeUInt16LE(1, 32)
  wave.writeUInt16LE(8, 34)
  wave.write('data', 36)
  wave.writeUInt32LE(samples, 40)
  for (let at = 0; at < samples; at++) {
    const second = at / rate
    const note = second < 0.3 ? 880 : 659
    const fade = 1 - (second < 0.3 ? second / 0.3 : (second - 0.3) / 0.4)
    wave[44 + at] = 128 + Math.round(90 * fade * Math.sin(2 * Math.PI * note * second))
  }
  return wave
}

/** What the devices need of the network, and the services beside the ordering server. */
export async function deviceContentAt(path: string): Promise<Content | undefined> {
  if (path === '/content/assets/dist/audio/samsung_low_battery.mp3') return { type: 'audio/wav', body: lowBattery() }
  if (['/tracker.js', '/social.js', '/cardWindow.js', '/wallet.js'].includes(path))
    return { type: 'text/javascript', body: await readFile(join(import.meta.dirname, 'standins', path)) }
  if (path === '/maps.js')
    return { type: 'text/javascript', body: `var town = ${JSON.stringify({ streets, areas })}\n${standIn('maps.js')}` }
  return undefined
}
