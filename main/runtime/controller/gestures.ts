import { steadyNow } from '../../../shared/clock'
import type { WidgetCommand } from '../ports'
import type { DictationControllerContext } from './context'
import type { createTakeStart } from './start'
import type { createTakeStop } from './stop'
import {
  isLive,
  isSpoken,
  type NativeTrigger,
  RECORDING_NATIVE_TRIGGERS,
  type RecordingTrigger,
  type Take,
} from './take'

export const resolveRecordingTrigger = (source: WidgetCommand['source']): RecordingTrigger =>
  source === 'native_widget' || source === 'tray' || source === 'window_api' ? source : 'hotkey'

const toNativeTrigger = (value: unknown): NativeTrigger | null =>
  RECORDING_NATIVE_TRIGGERS.find((trigger) => trigger === value) ?? null

/** What the gestures for recording mean, depending on where the take stands. */
export function createRecordingGestures(
  ctx: DictationControllerContext,
  parts: { start: ReturnType<typeof createTakeStart>; stop: ReturnType<typeof createTakeStop> },
) {
  const { engine, system } = ctx.deps
  const { startRecording, forgetAwaited } = parts.start
  const { stopAndPaste, cancelRecordingSession } = parts.stop
  const status = () => ctx.engineState().status
  let begunByKey: Take | null = null

  function stop(): void {
    if (ctx.s.awaited) forgetAwaited({ isLetGo: true })
    else ctx.run('stop-recording', stopAndPaste())
  }

  function start(wish: Parameters<typeof startRecording>[0]): void {
    begunByKey = null
    const begun = startRecording(wish)
    ctx.run(
      'start-recording',
      begun.then((take) => {
        begunByKey = take ?? null
      }),
    )
  }

  function cancel(): void {
    if (isLive(status())) cancelRecordingSession()
    else forgetAwaited()
  }

  /** The key that was held belonged to a shortcut. What was said before it was pressed, or without it, goes on. */
  function takeBackKey(): void {
    forgetAwaited()
    if (begunByKey && begunByKey === ctx.s.take) cancelRecordingSession()
    // The card that says why no take could begin goes, too.
    else if (!isSpoken(status())) ctx.presenter.clearOverlay()
  }

  return {
    /** False for a command that is about something else. */
    handle(command: WidgetCommand, trigger: RecordingTrigger): boolean {
      switch (command.action) {
        case 'toggle-recording':
          if (isSpoken(status()) || ctx.s.awaited) stop()
          else ctx.run('toggle-recording', startRecording({ trigger }))
          return true
        case 'start-recording':
          start({
            trigger,
            nativeTrigger: toNativeTrigger(command.nativeTrigger),
            blocksPaste: command.blocksPaste === true,
          })
          return true
        case 'stop-recording':
          stop()
          return true
        case 'cancel-recording':
          if (command.isShortcut === true) takeBackKey()
          else cancel()
          return true
        case 'prepare-recording':
          if (system.isLocked()) return true
          ctx.s.pressedAt = steadyNow()
          engine.prepare(ctx.userUid())
          return true
        default:
          return false
      }
    },
  }
}
