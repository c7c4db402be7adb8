import type { WidgetCommand } from '../ports'
import type { Share } from './context'
import type { createTakeStart } from './start'
import type { createTakeStop } from './stop'
import { isLive, type NativeTrigger, RECORDING_NATIVE_TRIGGERS, type RecordingTrigger } from './take'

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
  const { startRecording, stopAndPaste, cancelRecordingSession } = take
  const status = () => ctx.engineState().status

  function toggle(trigger: RecordingTrigger): void {
    if (status() === 'recording') ctx.run('toggle-recording.stop', stopAndPaste())
    else if (status() === 'starting') cancelRecordingSession()
    else if (status() !== 'stopping') ctx.run('toggle-recording.start', startRecording(trigger))
  }

  function stop(): void {
    if (status() === 'recording') ctx.run('stop-recording', stopAndPaste())
    // It ends as soon as it has begun.
    else if (status() === 'starting' || ctx.s.startInFlight) ctx.s.pendingStopAfterStart = true
  }

  function cancel(): void {
    if (isLive(status())) return cancelRecordingSession()
    // The microphone prompt may still be open.
    ctx.s.cancelledBeforeStart = ctx.s.startInFlight
    ctx.s.recordingStartPending = false
    // Whoever pressed a shortcut wants to hear nothing of why no take could begin.
    ctx.presenter.clearOverlay()
  }

  return {
    /** False for a command that is about something else. */
    handle(command: WidgetCommand, trigger: RecordingTrigger): boolean {
      switch (command.action) {
        case 'toggle-recording':
          toggle(trigger)
          return true
        case 'start-recording':
          if (isLive(status())) return true
          ctx.run('start-recording', startRecording(trigger, toNativeTrigger(command.nativeTrigger)))
          return true
        case 'stop-recording':
          stop()
          return true
        case 'cancel-recording':
          cancel()
          return true
        case 'prepare-recording':
          ctx.run('prepare-recording', Promise.resolve(engine.prepare(ctx.userUid())))
          return true
        default:
          return false
      }
    },
  }
}
