import { watch } from 'node:fs'
import type { Power } from '../system'

/** Node asks once where this computer is. After a flight it would live on in the old time zone, and tell it to others. */
export function followTimeZone({ onResume }: Pick<Power, 'onResume'>): void {
  // The application was started with a time zone of its own.
  if (process.env.TZ) return
  // Whatever happens to this variable makes Node ask again.
  const askAgain = () => void delete process.env.TZ
  onResume(askAgain)
  try {
    const settings = watch('/etc', (_, name) => name === 'localtime' && askAgain())
    settings.on('error', () => settings.close()).unref()
  } catch {
    // So many files are watched here that there is no room for another.
  }
}
