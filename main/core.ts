// What the core is made of: every part made once and given the others that it needs. The groups stand in `core/`.

import { join } from 'node:path'
import type { Platform } from '../platform'
import { httpFetch } from '../platform/http'
import { settings, webSiteUrl } from '../shared/build-settings'
import { createRuntimeClock } from '../shared/clock'
import type { RuntimeLog } from '../shared/log'
import { createBackend } from './core/backend'
import { createDesktop } from './core/desktop'
import { createWindow } from './core/window'
import type { Pages } from './ipc/pages'
import { createHistoryNotices, createPersistence } from './persistence'
import { createDictationRuntime, type DictationRuntime } from './runtime/runtime'
import { createSystemIntegration } from './runtime/system'
import { createLinkOpener } from './shell/links'
import type { ShellState } from './shell/state'
import { createTray } from './shell/tray'
import { createSpeech, SPEECH_PROGRAM, type Speech } from './speech/speech'

interface CoreDeps {
  platform: Platform
  state: ShellState
  pages: Pages
  /**
   * Called once here for the folder, and also passed on to the window's parts.
   */
  ensureUserDataPath(): string
}

/**
 * Makes the parts in the order in which they need each other: persistence, backend, window,
 * desktop, speech, runtime, tray. Where an earlier part needs a later one, it gets a function that
 * looks it up when called. When moving a part, check which of its arguments are read at once and
 * which only later.
 */
export function createCore({ platform, state, pages, ensureUserDataPath }: CoreDeps) {
  const folder = ensureUserDataPath()
  const resources = join(platform.app.path, 'resources')
  const openLink = createLinkOpener(platform)
  const log: RuntimeLog = (level, message, details) => console[level](message, details ?? {})
  // Made last, and reached by the others only once something happens.
  let runtime: DictationRuntime | null = null
  // Yields null until the runtime is made near the end, so its users write getRuntime()?. and
  // bring their own fallback.
  const getRuntime = () => runtime

  const persistence = createPersistence({
    folder,
    encryption: platform.encryption,
    clock: Date,
    ...createHistoryNotices(platform.notifications),
  })
  const account = createBackend({ platform, folder, openLink, log })
  const { auth, session, backend } = account
  const window = createWindow({ platform, state, pages, resources, openLink, ensureUserDataPath, getRuntime })
  const { mainWindow, broadcast } = window
  // Can be registered only once the window has been made, since broadcast comes from there.
  platform.encryption.onAvailable(broadcast.historyChanged)
  const desktop = createDesktop({
    platform,
    state,
    pages,
    folder,
    persistence,
    auth,
    session,
    mainWindow,
    broadcast,
    backend,
    // Names a const that is declared further down. Called before createSpeech has returned, it
    // throws a ReferenceError, where getRuntime would yield null.
    getSpeech: () => speech,
    getRuntime,
    log,
  })

  // Stands between desktop and runtime: it takes the desktop's widget as a finished value, and the
  // runtime takes speech.takes in the same way.
  const speech: Speech = createSpeech({
    folder,
    speechUrl: settings.speechUrl,
    backend,
    canRecognize: platform.can.speech,
    resolveSpeechProgram: () => desktop.resolveNativeBinaryPath(SPEECH_PROGRAM),
    widget: desktop.widget,
    // The result of send is dropped, so speech does not wait for the page to receive anything.
    broadcast: (channel, ...values) => void mainWindow.send(channel, ...values),
    notifyRuntimeModeChanged: () => runtime?.modeChanged(),
    notifyRuntimeModeSetByWindow: (how) => runtime?.modeSetByWindow(how),
    fetch: httpFetch,
    clock: createRuntimeClock(),
    log,
  })
  // The session given here is the session check widened by two methods of auth, so the runtime can
  // both check and change who is signed in through one object.
  runtime = createDictationRuntime({
    platform,
    folder,
    settings,
    persistence,
    backend,
    session: { ...session, choose: auth.choose, updateUser: auth.updateUser },
    mainWindow,
    broadcast,
    widget: desktop.widget,
    system: createSystemIntegration({
      platform,
      text: desktop.text,
      widget: desktop.widget,
      permissions: desktop.permissions,
      hotkeys: desktop.hotkeys,
      settings: persistence.settings,
    }),
    speech: speech.takes,
    fetch: httpFetch,
    log,
  })

  const tray = createTray({
    platform,
    icon: join(resources, 'build/tray-icon.png'),
    feedbackSurveyUrl: webSiteUrl('/survey/feedback'),
    openLink,
    showAndFocusMainWindow: mainWindow.showAndFocusMainWindow,
    showWidget: () => desktop.showWidgetIfSessionValid({ skipEmailVerificationCheck: true }),
    sendWidgetAction: desktop.commands.sendWidgetAction,
    // The runtime exists by now, but inside a function TypeScript still sees a variable that may
    // be null, hence the question mark.
    navigate: (target, options) => runtime?.page.navigate(target, options),
    requestQuit: state.requestQuit,
  })

  // Outside such functions the assignment above has narrowed runtime, so Core offers it as never
  // null.
  return { account, window, desktop, resources, openLink, persistence, runtime, speech, tray }
}
export type Core = ReturnType<typeof createCore>
