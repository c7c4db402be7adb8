import { mkdirSync } from 'node:fs'
import { dirname } from 'node:path'
import { fileURLToPath } from 'node:url'
import { createServices } from './server'

export { SEED_PASSWORD, seeds } from './auth/seed'
export { createServices, type Services } from './server'

if (process.argv[1] === fileURLToPath(import.meta.url)) {
  const dataFile = process.env.WEMBRIX_SERVICES_DATA || '.cache/services.sqlite'
  mkdirSync(dirname(dataFile), { recursive: true })
  const print = (entry: Record<string, unknown>): void => console.log(JSON.stringify(entry))
  const services = await createServices({
    port: Number(process.env.WEMBRIX_SERVICES_PORT || 8000),
    dataFile,
    log: print,
  })
  print({ listening: services.port })
  const stop = (): void => void services.close().then(() => process.exit(0))
  process.once('SIGINT', stop)
  process.once('SIGTERM', stop)
}
