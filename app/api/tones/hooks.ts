import { type QueryKey, useMutation, useQueryClient } from '@tanstack/react-query'
import type { ApiFetch } from '../../../shared/backend/request'
import { broadcastInvalidation, useAuthApiQuery, useAuthInvalidationMutation } from '../query'
import { useAuth } from '../session/auth'
import * as tones from './client'

export const toneKeys = {
  all: ['tones'] as const,
  list: ['tones', 'list'] as const,
  withApps: (os: string) => ['tones', 'with-apps', os] as const,
  withAppsPrefix: ['tones', 'with-apps'] as const,
  library: (category?: string | null) => ['tones', 'library', category || 'all'] as const,
  categories: ['tones', 'categories'] as const,
  archived: ['tones', 'archived'] as const,
}

export const useToneList = () => useAuthApiQuery(toneKeys.list, tones.fetchToneList)
export const useTonesWithApps = (os: string) =>
  useAuthApiQuery(toneKeys.withApps(os), (apiFetch) => tones.fetchTonesWithApps(apiFetch, os))
export const useToneCategories = () => useAuthApiQuery(toneKeys.categories, tones.fetchToneCategories)
export const useLibraryTones = (category?: string | null) =>
  useAuthApiQuery(toneKeys.library(category), (apiFetch) => tones.fetchLibraryTones(apiFetch, category))
export const useArchivedTones = () => useAuthApiQuery(toneKeys.archived, tones.fetchArchivedTones)

/**
 * Gives a function that reads the styles again. It resolves when the screen shows what was written last, or what could
 * not be read before.
 */
export function useTonesReload(queryKey: QueryKey = toneKeys.withAppsPrefix): () => Promise<void> {
  const cache = useQueryClient()
  // The write itself has begun to read them again, and that reading is waited for.
  return () => cache.refetchQueries({ queryKey, type: 'active' }, { cancelRefetch: false })
}

/** Makes the hook of a write. Every window hears of it, and so does the widget, by way of the core. */
const writer =
  <V, R>(
    write: (apiFetch: ApiFetch, variables: V) => Promise<R>,
    key: QueryKey = toneKeys.all,
    shouldInvalidate?: (result: R) => boolean,
  ) =>
  () =>
    useAuthInvalidationMutation({
      invalidateQueryKey: key,
      mutationFn: write,
      shouldInvalidate,
      onInvalidated: () => broadcastInvalidation([key]),
    })

export const useCreateTone = writer(tones.createTone)
export const useUpdateTone = writer((apiFetch, { uid, ...tone }: tones.ToneWrite & { uid: string }) =>
  tones.updateTone(apiFetch, uid, tone),
)
export const useDeleteTone = writer(tones.deleteTone)
export const useRevertTone = writer(tones.revertTone)
export const useCreateToneFromTemplate = writer(tones.createToneFromTemplate)
export const useCreateToneFromTemplateWithData = writer(tones.createToneFromTemplateWithData)
export const useArchiveTone = writer(tones.archiveTone)
export const useUnarchiveTone = writer(tones.unarchiveTone)
export const useCreateToneFromShare = writer(tones.createToneFromShare)
export const useUpsertInstalledApp = writer(tones.upsertInstalledApp, toneKeys.withAppsPrefix)
export const useDeleteInstalledApp = writer(tones.deleteInstalledApp, toneKeys.withAppsPrefix)
export const useSeedInstalledApps = writer(
  (apiFetch, { os, apps }: { os: string; apps: { packageId: string; appLabel: string }[] }) =>
    tones.seedInstalledApps(apiFetch, os, apps),
  toneKeys.withAppsPrefix,
  (seeded) => seeded,
)
/** Sharing a style makes a link to it, and changes nothing that would have to be loaded again. */
export function useShareTone() {
  const { apiFetch } = useAuth()
  return useMutation({ mutationFn: (uid: string) => tones.shareTone(apiFetch, uid) })
}
