// The application from a checkout, with the local services behind it. Where there is no display it gets a
// virtual one, and shows with one take that everything works.

import { type ChildProcess, spawn } from 'node:child_process'
import { join } from 'node:path'
import { startApplication } from '../e2e/application'
import { startVirtualDesktop } from '../e2e/desktop'
import { settings } from '../shared/build-settings'
import { demonstrate } from './demonstration'

const root = join(import.meta.dirname, '..')

if (process.env.DISPLAY || process.env.WAYLAND_DISPLAY) await runOnThisDesktop()
else await runWithoutDisplay()

async function runOnThisDesktop(): Promise<void> {
  const children: ChildProcess[] = []
  const start = (stdio: 'ignore' | 'inherit', program: string, ...args: string[]) => {
    const child = spawn(program, args, {
      cwd: root,
      stdio,
      env: { ...process.env, GDK_BACKEND: 'x11' },
    })
    children.push(child)
    return child
  }
  if (!(await fetch(settings.backendUrl).catch(() => null))) {
    start('ignore', process.execPath, 'out/services/index.js')
    console.log(`The local services answer at ${settings.backendUrl}.`)
  }
  const core = start('inherit', 'out/host/head-start', process.execPath, 'out/main/index.js')
  const stop = () => core.kill('SIGTERM')
  process.on('SIGINT', stop).on('SIGTERM', stop)
  core.on('exit', (code) => {
    for (const child of children) child.kill()
    process.exit(code ?? 0)
  })
}

async function runWithoutDisplay(): Promise<void> {
  const desktop = await startVirtualDesktop()
  const application = await startApplication(desktop)
  console.log(`There is no display here, so the application runs on a virtual one, ${desktop.display}.
To look at it:   DISPLAY=${desktop.display} import -window root screen.png
To use it:       x11vnc -display ${desktop.display} -localhost, and any VNC viewer
To end it:       Ctrl+C
`)
  const end = async () => {
    await desktop.close()
    process.exit(0)
  }
  process.once('SIGINT', end).once('SIGTERM', end)
  application.core.once('exit', end)
  await demonstrate(desktop, application, {}).catch((error) => console.error(error.message))
  console.log('\nThe application keeps running.')
}
