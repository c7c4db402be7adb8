import { parseArgs } from 'node:util'
import { startApplication } from '../e2e/application'
import { startVirtualDesktop } from '../e2e/desktop'
import { demonstrate } from './demonstration'

const { values, positionals } = parseArgs({ options: { mode: { type: 'string' } }, allowPositionals: true })
const desktop = await startVirtualDesktop()
const application = await startApplication(desktop)
try {
  await demonstrate(desktop, application, {
    sentence: positionals.join(' ') || undefined,
    mode: values.mode === 'basic' ? 'basic' : 'pro',
  })
} finally {
  await desktop.close()
}
