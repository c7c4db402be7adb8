// What the card of the tour's first step knows of the takes that somebody tries out with the widget.

import { useCallback, useEffect, useEffectEvent, useRef, useState, useSyncExternalStore } from 'react'
import { MODAL_DIALOG_SELECTOR } from '../../components/ui/modal-dialogs'
import { isWidgetTakeProcessing, TOUR_RECORDING_OUTPUT_EVENT } from '../../dictation/tour-recording'
import { useWidgetCommands } from '../../dictation/widget-commands'
import type { SpeechHistoryItem } from '../../history/item'
import { useLocalSpeechHistory } from '../../history/list'

const PROCESSING_TIMEOUT_MS = 20_000

/** Whether the keyboard is in a field of the page or of a dialog. The tour's own card stands outside both. */
function isInOtherField(): boolean {
  const field = document.activeElement?.closest('input, textarea, [contenteditable]')
  return Boolean(field?.closest(`main, ${MODAL_DIALOG_SELECTOR}`))
}

/**
 * Whether what is said now is for the tour. In another program and in other fields people dictate for real: what comes
 * of that is none of the tour's business.
 */
const isForTour = (): boolean => document.hasFocus() && !isInOtherField()

function watchFocus(onChange: () => void): () => void {
  // The next element has the focus only when these events have been handled.
  const later = () => void setTimeout(onChange)
  const types = ['focus', 'blur']
  for (const type of types) window.addEventListener(type, later, true)
  return () => {
    for (const type of types) window.removeEventListener(type, later, true)
  }
}

interface Output {
  text: string
  at: number
}

/** The newest text in the history, if it was spoken on this device after this moment. */
function outputFromHistory(item: SpeechHistoryItem | undefined, startedAt: number): Output | null {
  if (!item || startedAt === 0 || item.sourceType === 'selected_text' || item.synced) return null
  const createdAt = Date.parse(item.created || item.createdAt)
  if (Number.isNaN(createdAt) || createdAt < startedAt) return null
  const newest = item.processedTexts.at(-1)
  const text = newest?.processedText.trim() || item.processedText?.trim()
  return text ? { text, at: Date.parse(newest?.createdAt ?? '') || createdAt } : null
}

/** The text that the runtime reported, or the one in the history where that report was lost. */
const currentOutput = (live: Output | null, stored: Output | null): string =>
  (live && (!stored || live.at >= stored.at) ? live : stored)?.text ?? ''

/**
 * Follows the takes that somebody makes with the widget during the tour. `onReport` is called with the text of each.
 */
export function useWidgetTakes(onReport: (text: string) => void) {
  const [phase, setPhase] = useState<'idle' | 'recording' | 'processing'>('idle')
  const [isHeld, setHeld] = useState(false)
  const current = useRef(phase)
  const [startedAt, setStartedAt] = useState(0)
  const [live, setLive] = useState<Output | null>(null)
  const { data: history } = useLocalSpeechHistory({ limit: 1 })
  const output = currentOutput(live, outputFromHistory(history?.items[0], startedAt))

  const report = useEffectEvent(onReport)
  const enter = useCallback((next: typeof phase) => {
    current.current = next
    setPhase(next)
  }, [])

  useEffect(() => {
    if (phase !== 'processing') return
    const timer = setTimeout(() => enter('idle'), PROCESSING_TIMEOUT_MS)
    return () => clearTimeout(timer)
  }, [phase, enter])
  useEffect(() => {
    if (output && current.current === 'processing') enter('idle')
  }, [output, enter])

  function begin(byHeldKey: boolean): void {
    if (isWidgetTakeProcessing()) return
    if (!isForTour()) return setStartedAt(0)
    setHeld(byHeldKey)
    setLive(null)
    setStartedAt(Date.now())
    enter('recording')
  }
  useWidgetCommands(({ action, nativeTrigger }) => {
    const isRecording = current.current === 'recording'
    if (action === 'cancel-recording') enter('idle')
    else if (action === 'stop-recording' || action === 'toggle-recording') {
      if (isRecording) enter('processing')
      else if (action === 'toggle-recording') begin(false)
    } else if (nativeTrigger === 'fn_key' || action === 'start-recording')
      begin(nativeTrigger !== 'command_bubble')
  })

  useEffect(() => {
    function onOutput(event: Event): void {
      const { text } = (event as CustomEvent<{ text?: unknown } | null>).detail ?? {}
      enter('idle')
      // The history only stands in for a report that was lost.
      setStartedAt(0)
      if (typeof text !== 'string' || !text.trim()) return
      setLive({ text: text.trim(), at: Date.now() })
      report(text.trim())
    }
    window.addEventListener(TOUR_RECORDING_OUTPUT_EVENT, onOutput)
    return () => window.removeEventListener(TOUR_RECORDING_OUTPUT_EVENT, onOutput)
  }, [enter])

  return {
    isForTour: useSyncExternalStore(watchFocus, isForTour),
    isRecording: phase === 'recording',
    isHeld,
    isProcessing: phase === 'processing',
    output,
  }
}
