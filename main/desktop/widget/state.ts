// Keeps the last known state of the widget, so that a fresh program can be told everything at once, and pushes
// the device's settings to it when they change.

import type { UserHotkeys } from '../../../shared/hotkeys/vocabulary'
import type { WidgetSettingName } from '../../../shared/settings/widget'
import { WIDGET_BRIDGE_CHANNELS, type WidgetBridgeMessage } from './channels'
import type { MessageToWidget, StateReport, ToWidget } from './messages'
import { mergeReport, projectReport, RUNTIME_OWNED_STATE_CHANNELS } from './reports'
import {
  readSettings,
  resolveSnapshot,
  type StoredSettings,
  toShellState,
  type WidgetSnapshot,
} from './snapshot'

export type TourHighlight = { active: boolean } & Partial<ToWidget['tour-highlight']>

export interface WidgetStateDeps {
  send(message: MessageToWidget): void
  settings: StoredSettings
  getCurrentHotkeys(): UserHotkeys
  canTalk(): boolean
  isRuntimeActive(): boolean
  /** Keeps a hidden main window's page from falling asleep while it drives the widget. */
  wakeRendererForDictation(): void
}

export type WidgetState = ReturnType<typeof createWidgetState>

export function createWidgetState({ send, settings, ...deps }: WidgetStateDeps) {
  let known: WidgetSnapshot | null = null

  const current = (): Partial<WidgetSnapshot> => ({ ...known, canTalk: deps.canTalk() })

  function change(fields: Partial<WidgetSnapshot>): WidgetSnapshot {
    known = resolveSnapshot({ ...current(), ...fields }, settings, deps.getCurrentHotkeys())
    return known
  }
  function syncShell(fields: Partial<WidgetSnapshot>): void {
    send({ channel: WIDGET_BRIDGE_CHANNELS.SHELL_STATE_CHANGED, payload: toShellState(change(fields)) })
  }

  function report(message: StateReport): void {
    known = mergeReport(current(), message, settings, deps.getCurrentHotkeys())
    const projection = projectReport(known, message)
    if (projection) send(projection)
  }

  return {
    report,
    /** What the main window's page says while onboarding or the tour stages the widget. */
    reportFromWindow(message: WidgetBridgeMessage | undefined): void {
      if (!message?.channel) return
      deps.wakeRendererForDictation()
      if (deps.isRuntimeActive() && RUNTIME_OWNED_STATE_CHANNELS.includes(message.channel)) return
      // Another name, or other fields, change nothing.
      report(message as StateReport)
    },
    whole: (): WidgetSnapshot => change({}),
    forget(): void {
      known = null
    },

    /** One of the device's settings has been stored anew. */
    syncSetting(name: WidgetSettingName): void {
      if (name === 'widgetInteractionMode') {
        const mode = settings.widgetInteractionMode.get()
        syncShell({ widgetInteractionMode: mode, bubbleEnabled: mode !== 'off' })
      } else if (name === 'widgetBubbleEnabled') {
        syncShell({ bubbleEnabled: settings.widgetBubbleEnabled.get() })
      } else {
        syncShell(readSettings(settings))
      }
    },
    syncHotkeys: ({ primaryHotKey, pushToTalkHotKey }: UserHotkeys) =>
      syncShell({ primaryHotKey, pushToTalkHotKey }),
    syncCanTalk: () => syncShell({}),
    syncPushToTalkSuspended: (suspended: boolean) => syncShell({ pushToTalkSuspended: suspended }),
    syncTourHighlight({ active, shortcut, coachSelectionConfirm, selectionAction }: TourHighlight): void {
      send({
        channel: WIDGET_BRIDGE_CHANNELS.TOUR_HIGHLIGHT,
        payload: {
          active,
          shortcut: shortcut ?? null,
          coachSelectionConfirm: coachSelectionConfirm ?? false,
          selectionAction: selectionAction ?? null,
        },
      })
    },
  }
}
