/*
 * Tells which row should blink, following requests left in storage. One is taken on mount and
 * others whenever the settings event fires.
 */
import { useEffect, useState } from 'react'
import {
  navigationEventFor,
  SETTINGS_WIDGET_HIGHLIGHT_KEY,
  takeRequest,
} from '../../../navigation/navigation'

const WIDGET_HIGHLIGHT_TARGETS = ['selection-interaction'] as const
type WidgetHighlightTarget = (typeof WIDGET_HIGHLIGHT_TARGETS)[number]

const HIGHLIGHT_MS = 2400

const isWidgetHighlightTarget = (value: unknown): value is WidgetHighlightTarget =>
  WIDGET_HIGHLIGHT_TARGETS.includes(value as WidgetHighlightTarget)

/** The row to which somebody was sent. It blinks for a while, and does so again with every request. */
export function useHighlight(): WidgetHighlightTarget | null {
  const [row, setRow] = useState<WidgetHighlightTarget | null>(null)
  useEffect(() => {
    let frame = 0
    let timer: ReturnType<typeof setTimeout> | undefined
    function read(): void {
      const requested = takeRequest(SETTINGS_WIDGET_HIGHLIGHT_KEY)
      // An absent or unknown request leaves a blink that is under way alone.
      if (!isWidgetHighlightTarget(requested)) return
      // Without this, an older timer would cut a new blink short: a request 2000 ms after the
      // first would end after 400 ms.
      clearTimeout(timer)
      cancelAnimationFrame(frame)
      setRow(null)
      // The row is null for a moment, so its class goes away and comes back, which starts the
      // animation afresh.
      frame = requestAnimationFrame(() => setRow(requested))
      timer = setTimeout(() => setRow(null), HIGHLIGHT_MS)
    }
    read()
    const request = navigationEventFor('settings')
    window.addEventListener(request, read)
    return () => {
      clearTimeout(timer)
      cancelAnimationFrame(frame)
      window.removeEventListener(request, read)
    }
  }, [])
  return row
}
