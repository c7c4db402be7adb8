/*
 * Starts the local services when it is run as a program; imported, it merely re-exports them. The
 * start makes the data folder, creates the services and prints the port as a line of JSON. After
 * that SIGINT or SIGTERM closes them and ends the process.
 */
import { mkdirSync } from 'node:fs'
import { dirname } from 'node:path'
import { fileURLToPath } from 'node:url'
import { createServices } from './server'

export { SEED_PASSWORD, seeds } from './auth/seed'
export { createServices, type Services } from './server'

if (process.argv[1] === fileURLToPath(import.meta.url)) {
  const dataFile = process.env.WEMBRIX_SERVICES_DATA || '.cache/services.sqlite'
  const print = (entry: Record<string, unknown>): void => console.log(JSON.stringify(entry))
  const start = () => {
    mkdirSync(dirname(dataFile), { recursive: true })
    return createServices({ port: Number(process.env.WEMBRIX_SERVICES_PORT || 8000), dataFile, log: print })
  }
  const services = await start().catch((error) => {
    console.error(
      `The local services can't start: ${error.message}. Their data lies in ${dataFile}: delete it if it is damaged, or make it yours if it is somebody else's.`,
    )
    process.exit(1)
  })
  print({ listening: services.port })
  const stop = (): void => void services.close().then(() => process.exit(0))
  // Listens once, so a second Ctrl+C during a slow close ends the process at once.
  process.once('SIGINT', stop)
  process.once('SIGTERM', stop)
}
