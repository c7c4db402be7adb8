// The transcription mode that the window shows, Pro or Basic, at once and the same everywhere.

import type { TranscriptionMode } from '../../main/ipc/schemas'
import { createStore } from '../api/store'
import { recall, remember } from '../storage'

/** "soniox" is Pro, "macos-speech" is Basic; the older "local" never enters the store. */
export type DisplayedMode = Exclude<TranscriptionMode, 'local'>

export interface TranscriptionModeState {
  mode: DisplayedMode | null
  /** Whether it is settled which mode holds. Until then a placeholder is better than a guess. */
  ready: boolean
}

export const LOCAL_TRANSCRIPTION_MODE_CHANGED_EVENT = 'local-transcription:mode-changed'
const RECONCILE_TIMEOUT_MS = 2500
const CACHE_KEY = 'local-transcription:reconciled-mode'

export const isTranscriptionMode = (value: unknown): value is TranscriptionMode =>
  value === 'soniox' || value === 'macos-speech' || value === 'local'

export const isEverydayTranscriptionMode = (mode: TranscriptionMode | null): boolean =>
  mode === 'macos-speech' || mode === 'local'

export const transcriptionModeToSttSource = (mode: TranscriptionMode): 'soniox' | 'local' =>
  mode === 'soniox' ? 'soniox' : 'local'

const normalize = (mode: TranscriptionMode): DisplayedMode => (mode === 'local' ? 'macos-speech' : mode)

function readCachedMode(): DisplayedMode | null {
  const stored = recall(CACHE_KEY)
  return isTranscriptionMode(stored) ? normalize(stored) : null
}

const cachedMode = readCachedMode()
const store = createStore<TranscriptionModeState>({ mode: cachedMode, ready: cachedMode !== null })
let loading: Promise<void> | null = null
let reconcileTimer: ReturnType<typeof setTimeout> | undefined
/**
 * How many choices the core has not answered yet. While there are some, what it says is older than what the window
 * shows.
 */
let untold = 0

export const useTranscriptionModeState = store.use
export const getTranscriptionModeState = store.get
export const subscribeTranscriptionMode = store.subscribe

function setState(mode: DisplayedMode | null, ready: boolean): void {
  const current = store.get()
  if (current.mode !== mode || current.ready !== ready) store.set({ mode, ready })
}

const setTranscriptionMode = (mode: TranscriptionMode): void => setState(normalize(mode), store.get().ready)

/** Settles which mode holds: the given one, or else the one that is shown. */
export function markTranscriptionModeReconciled(mode?: TranscriptionMode | null): void {
  const next = mode ? normalize(mode) : store.get().mode
  if (!next) return
  clearTimeout(reconcileTimer)
  reconcileTimer = undefined
  remember(CACHE_KEY, next)
  setState(next, true)
}

/** Tells the core of the user's choice. It rejects when the core can't take the mode. */
export async function tellCoreOfMode(mode: DisplayedMode): Promise<void> {
  untold++
  try {
    await window.conveyor.localTranscription.setMode(mode)
  } finally {
    untold--
  }
}

/** Takes over the core's mode, unless the user has chosen one since. */
export function followCoreMode(mode?: TranscriptionMode | null): void {
  if (untold === 0) markTranscriptionModeReconciled(mode)
}

async function loadEngineMode(): Promise<void> {
  const status = await window.conveyor.localTranscription.getStatus().catch(() => null)
  if (untold === 0 && isTranscriptionMode(status?.mode)) setTranscriptionMode(status.mode)
  loading = null
  if (!store.get().ready) {
    reconcileTimer ??= setTimeout(() => {
      reconcileTimer = undefined
      markTranscriptionModeReconciled()
    }, RECONCILE_TIMEOUT_MS)
  }
}

/** Shows the mode of the core's engine for as long as it is not settled which one holds. */
export function ensureTranscriptionModeLoaded(): Promise<void> {
  loading ??= loadEngineMode()
  return loading
}

window.addEventListener(LOCAL_TRANSCRIPTION_MODE_CHANGED_EVENT, (event) => {
  const { mode } = (event as CustomEvent<{ mode?: unknown } | null>).detail ?? {}
  if (isTranscriptionMode(mode)) followCoreMode(mode)
})
