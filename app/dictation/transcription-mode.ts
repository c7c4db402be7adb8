// The transcription mode that the window shows, Pro or Basic, at once and the same everywhere.

import type { TranscriptionMode } from '../../main/ipc/schemas'
import { createStore } from '../api/store'
import { recall, remember } from '../storage'

/** "soniox" is Pro, "macos-speech" is Basic; the older "local" never enters the store. */
export type DisplayedMode = Exclude<TranscriptionMode, 'local'>

export interface TranscriptionModeState {
  mode: DisplayedMode | null
  /** The mode is settled; until then a placeholder is better than a guess. */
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
/** Choices that the core has not answered yet: until then, what it says is older than what the window shows. */
let untold = 0

export const useTranscriptionModeState = store.use
export const getTranscriptionModeState = store.get
export const subscribeTranscriptionMode = store.subscribe

function setState(mode: DisplayedMode | null, ready: boolean): void {
  const current = store.get()
  if (current.mode !== mode || current.ready !== ready) store.set({ mode, ready })
}

const setTranscriptionMode = (mode: TranscriptionMode): void => setState(normalize(mode), store.get().ready)

/** Settles on the given mode, or on the one that is shown. */
export function markTranscriptionModeReconciled(mode?: TranscriptionMode | null): void {
  const next = mode ? normalize(mode) : store.get().mode
  if (!next) return
  clearTimeout(reconcileTimer)
  reconcileTimer = undefined
  remember(CACHE_KEY, next)
  setState(next, true)
}

/** Rejects when the core can't take the mode. */
export async function tellCoreOfMode(mode: DisplayedMode): Promise<void> {
  untold++
  try {
    await window.conveyor.localTranscription.setMode(mode)
  } finally {
    untold--
  }
}

/** Settles on what the core says, unless the user has chosen since. */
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

/** Shows the engine's own mode while nobody has settled which one holds. */
export function ensureTranscriptionModeLoaded(): Promise<void> {
  loading ??= loadEngineMode()
  return loading
}

window.addEventListener(LOCAL_TRANSCRIPTION_MODE_CHANGED_EVENT, (event) => {
  const { mode } = (event as CustomEvent<{ mode?: unknown } | null>).detail ?? {}
  if (isTranscriptionMode(mode)) followCoreMode(mode)
})
