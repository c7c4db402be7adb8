export const APP_DB_HISTORY_CHANGED_EVENT = 'wembrix:app-db-history-changed'

/** Has every window, this one included, read the history again. */
export function notifyHistoryChanged(): void {
  const { broadcastHistoryChanged } = window.conveyor.app
  if (broadcastHistoryChanged) void broadcastHistoryChanged().catch(() => {})
  else window.dispatchEvent(new Event(APP_DB_HISTORY_CHANGED_EVENT))
}

export function subscribeHistoryChanged(onChange: () => void): () => void {
  const listener = () => onChange()
  window.addEventListener(APP_DB_HISTORY_CHANGED_EVENT, listener)
  return () => window.removeEventListener(APP_DB_HISTORY_CHANGED_EVENT, listener)
}
