import { useEffect } from 'react'
import type { UserHotkeys } from '../../../../shared/hotkeys/vocabulary'
import type { Step } from '../places'
import { displayHotkey } from '../shortcuts/keyboard'
import type { useDemoTakes } from './use-demo-takes'

const IDLE_REPEAT_MS = 400

const send = (channel: string, payload: unknown) =>
  window.widgetBridgeIpc?.sendMessage({ channel: `widget-bridge:${channel}`, payload })

/** Lets the floating widget play along: it shows the demo takes as it will show the real ones. */
export function useWidgetLink(
  step: Step,
  hotkeys: UserHotkeys,
  takes: ReturnType<typeof useDemoTakes>,
): void {
  const { isListening, isProcessing, hasTranscript, audioLevel, audioSamples, tones, toneId } = takes
  const isShortcuts = step === 'shortcuts'
  const isLearn = step === 'learn'
  const { primaryHotKey } = hotkeys

  useEffect(() => {
    const { app, window: commands } = window.conveyor
    const isPractice = isShortcuts || isLearn
    void commands.setOnboardingTrainingMode(isPractice).catch(() => {})
    // The widget starts anew, because only now it has all permissions.
    if (isShortcuts) void app.restartWidgetBridge().catch(() => {})
    if (isLearn) void app.showWidget().catch(() => {})
    if (isPractice) return () => void commands.setOnboardingTrainingMode(false).catch(() => {})
  }, [isShortcuts, isLearn])

  const phase = isLearn && (isListening || isProcessing) ? 'recording' : 'idle'
  // This is told on every step: a take may have been under way when somebody went back, or loaded the page anew.
  useEffect(() => {
    const tell = () =>
      send('shell-state-changed', { phase, hotkeyLabel: displayHotkey(primaryHotKey), primaryHotKey })
    tell()
    if (!isShortcuts) return
    // The widget, which has just been started anew, hears nothing before it is ready.
    const repeat = setInterval(tell, IDLE_REPEAT_MS)
    return () => clearInterval(repeat)
  }, [isShortcuts, phase, primaryHotKey])

  useEffect(() => {
    if (!isLearn || !isListening) return
    send('recording-patch', { audioLevel, audioSamples, hasTranscript: false, isConnecting: false })
  }, [isLearn, isListening, audioLevel, audioSamples])

  useEffect(() => {
    if (!isLearn) return
    const toneOptions = tones.map(({ id, label, description }) => ({ id, label, description }))
    const toneLabel = tones.find(({ id }) => id === toneId)?.label ?? 'Neutral'
    send('review-patch', { toneOptions, activeToneId: toneId, toneLabel, isProcessing, hasTranscript })
  }, [isLearn, tones, toneId, isProcessing, hasTranscript])

  useEffect(() => {
    if (isLearn && toneId) void window.conveyor.window.widgetSetTone(toneId).catch(() => {})
  }, [isLearn, toneId])
}
