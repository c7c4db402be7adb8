import type { WidgetCommand } from '../ports'
import type { Share } from './context'
import type { createTakeStart } from './start'
import type { createTakeStop } from './stop'
import {
  isLive,
  isSpoken,
  type NativeTrigger,
  RECORDING_NATIVE_TRIGGERS,
  type RecordingTrigger,
} from './take'

export const resolveRecordingTrigger = (source: WidgetCommand['source']): RecordingTrigger =>
  source === 'native_widget' || source === 'tray' || source === 'window_api' ? source : 'hotkey'

const toNativeTrigger = (value: unknown): NativeTrigger | null =>
  RECORDING_NATIVE_TRIGGERS.find((trigger) => trigger === value) ?? null

/** What the gestures for recording mean, depending on where the take stands. */
export function createRecordingGestures(
  ctx: Share<'engineState' | 'presenter' | 'run' | 's' | 'userUid', 'engine'>,
  take: ReturnType<typeof createTakeStart> & ReturnType<typeof createTakeStop>,
) {
  const { engine } = ctx.deps
  const { startRecording, forgetAwaited, stopAndPaste, cancelRecordingSession } = take
  const status = () => ctx.engineState().status

  function stop(): void {
    if (ctx.s.awaited) forgetAwaited()
    else ctx.run('stop-recording', stopAndPaste())
  }

  function cancel(): void {
    if (isLive(status())) return cancelRecordingSession()
    forgetAwaited()
    // Whoever pressed a shortcut wants to hear nothing of why no take could begin.
    ctx.presenter.clearOverlay()
  }

  return {
    /** False for a command that is about something else. */
    handle(command: WidgetCommand, trigger: RecordingTrigger): boolean {
      switch (command.action) {
        case 'toggle-recording':
          if (isSpoken(status()) || ctx.s.awaited) stop()
          else ctx.run('toggle-recording', startRecording(trigger))
          return true
        case 'start-recording':
          ctx.run('start-recording', startRecording(trigger, toNativeTrigger(command.nativeTrigger)))
          return true
        case 'stop-recording':
          stop()
          return true
        case 'cancel-recording':
          cancel()
          return true
        case 'prepare-recording':
          engine.prepare(ctx.userUid())
          return true
        default:
          return false
      }
    },
  }
}
