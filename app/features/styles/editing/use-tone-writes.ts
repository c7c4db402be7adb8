/*
 * Binds `createToneWrites` to the app's real requests, query cache and analytics. Each request is
 * a mutation's `mutateAsync`, whose promise rejects on failure, and that is what stops a sequence
 * of writes midway.
 */
import { useQueryClient } from '@tanstack/react-query'
import { useAnalytics } from '../../../analytics/use-analytics'
import {
  useArchiveTone,
  useCreateTone,
  useDeleteInstalledApp,
  useDeleteTone,
  useRevertTone,
  useTonesReload,
  useUpdateTone,
  useUpsertInstalledApp,
} from '../../../api/tones/hooks'
import { installedApps } from '../apps'
import { createToneWrites, type ToneWrites } from './tone-writes'

/**
 * Builds a new object on every render, so it is no stable effect dependency.
 */
export function useToneWrites(): ToneWrites {
  const { capture } = useAnalytics()
  const cache = useQueryClient()
  return createToneWrites({
    create: useCreateTone().mutateAsync,
    update: useUpdateTone().mutateAsync,
    remove: useDeleteTone().mutateAsync,
    revert: useRevertTone().mutateAsync,
    archive: useArchiveTone().mutateAsync,
    assignApp: useUpsertInstalledApp().mutateAsync,
    unassignApp: useDeleteInstalledApp().mutateAsync,
    installedApps: () => cache.fetchQuery(installedApps),
    reload: useTonesReload(),
    capture,
  })
}
