import type { HistoryEntryMeta } from '../../../shared/history/entry'
import type { FocusedApp } from '../../ipc/schemas'
import type { DictationControllerContext } from './context'

/** Whose row it is, and the app it was made for. */
export function buildHistoryMeta(
  ctx: DictationControllerContext,
  app: FocusedApp | null,
  durationSeconds: number,
): HistoryEntryMeta {
  return {
    userId: ctx.historyUserId(),
    appName: app?.name ?? 'Unknown',
    packageId: app?.packageId ?? '',
    platform: app?.platform ?? (ctx.deps.system.platform === 'macos' ? 'macos' : ''),
    durationSeconds,
  }
}
