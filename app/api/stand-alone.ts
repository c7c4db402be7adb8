// Lets the page run in a plain browser, for work on its screens: in place of the core, this answers with as little as
// lets every view start.

import type { Conveyor } from '../../bridge'

const FRAME = { width: 1200, height: 820, minWidth: 1000, minHeight: 800 }

const granted = () => ({ status: 'granted', canRequest: false })
const permissions = () => ({
  platform: 'macos',
  microphone: granted(),
  accessibility: granted(),
  speech: granted(),
})

type Answers = Record<string, () => unknown>
const groups: Record<string, Answers> = {
  app: {
    version: () => 'web-dev',
    getInstalledApps: () => [],
    openInstalledApp: () => false,
    getPermissions: permissions,
    refreshPermissions: permissions,
    getUpdateState: () => ({ status: 'idle' }),
  },
  db: {},
  window: {
    windowInit: () => ({
      width: FRAME.width,
      height: FRAME.height,
      minimizable: true,
      maximizable: true,
      platform: 'darwin',
    }),
  },
  widget: {},
  localTranscription: {
    getStatus: () => ({ mode: 'cloud', modelLoaded: false }),
    isAnyModelCached: () => false,
  },
  dictationRuntime: {},
  rescueStore: {},
}

function operation(answers: Answers, name: string): (...args: unknown[]) => unknown {
  const answer = Object.hasOwn(answers, name) ? answers[name] : undefined
  if (answer) return async () => answer()
  if (name.startsWith('on')) return () => () => {}
  if (name.startsWith('list')) return async () => []
  return async () => undefined
}

export function createStandAloneConveyor(): Conveyor {
  const stubs = Object.entries(groups).map(([group, answers]) => [
    group,
    new Proxy(
      {},
      {
        get: (_, name) =>
          typeof name === 'string' && name !== 'then' ? operation(answers, name) : undefined,
      },
    ),
  ])
  return Object.fromEntries(stubs)
}

function applyFrame(): void {
  const { width, height, minWidth, minHeight } = FRAME
  const style = document.createElement('style')
  style.textContent = `
    html, body { height: 100%; margin: 0; }
    body { display: grid; place-items: center; background: var(--color-line); }
    #app {
      width: min(${width}px, 100vw); height: min(${height}px, 100vh);
      min-width: min(${minWidth}px, 100vw); min-height: min(${minHeight}px, 100vh);
      overflow: hidden; resize: both; background: var(--color-paper);
      box-shadow: 0 24px 64px color-mix(in srgb, var(--color-ink-strong) 18%, transparent);
    }`
  document.head.append(style)
}

export function installStandAloneBridge(): void {
  if (window.conveyor) return
  Object.assign(window, { conveyor: createStandAloneConveyor(), widgetBridgeIpc: { sendMessage: () => {} } })
  applyFrame()
}
