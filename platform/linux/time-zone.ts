import { watch } from 'node:fs'

/** Node asks once where this computer is. After a flight it would live on in the old time zone, and tell it to others. */
export function followTimeZone(): void {
  // Whoever started the application has named one.
  if (process.env.TZ) return
  try {
    const settings = watch('/etc', (_, name) => {
      // Whatever happens to this variable makes Node ask again.
      if (name === 'localtime') delete process.env.TZ
    })
    settings.on('error', () => settings.close()).unref()
  } catch {
    // So many files are watched here that there is no room for another.
  }
}
