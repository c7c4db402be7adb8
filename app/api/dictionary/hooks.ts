/*
 * Connects the dictionary to the query cache for the components that show and change it. One hook
 * reads the list, and the hooks that write are all built by the same helper, which ties a
 * successful write to the entries under `dictionaryKeys.all`.
 */
import { useQuery } from '@tanstack/react-query'
import type { ApiFetch } from '../../../shared/backend/request'
import * as entries from '../../../shared/dictionary/entries'
import { DAY_MS } from '../../../shared/durations'
import { useAuthInvalidationMutation } from '../query'

/**
 * By default TanStack Query matches keys by their beginning, so invalidating `all` reaches the
 * list only while the list's key starts with it.
 */
const { dictionaryKeys } = entries

/** The dictionary is read each time that it is shown, so that words which were added elsewhere appear at once. */
export const useDictionary = ({ apiFetch, enabled }: { apiFetch: ApiFetch; enabled: boolean }) =>
  useQuery({
    queryKey: dictionaryKeys.list,
    queryFn: () => entries.fetchDictionaryList(apiFetch),
    enabled,
    staleTime: DAY_MS,
    gcTime: DAY_MS,
    refetchOnMount: 'always',
  })

/**
 * Takes a write and gives a hook. The inner function matters: the mutation hook must run while a
 * component renders, not when this module loads.
 */
const writer =
  <V, R extends { ok: boolean }>(write: (apiFetch: ApiFetch, variables: V) => Promise<R>) =>
  () =>
    useAuthInvalidationMutation({
      invalidateQueryKey: dictionaryKeys.all,
      mutationFn: write,
      // A write can resolve and still have been refused, so its own `ok` decides.
      shouldInvalidate: ({ ok }) => ok,
    })

export const useCreateDictionaryEntry = writer(
  (apiFetch, { from, to, isVocabulary }: { from: string; to: string; isVocabulary?: boolean }) =>
    entries.createDictionaryEntry(apiFetch, from, to, isVocabulary),
)
export const useUpdateDictionaryEntry = writer(
  (
    apiFetch,
    { uid, body }: { uid: string; body: Partial<Pick<entries.DictionaryEntry, 'from' | 'to' | 'isActive'>> },
  ) => entries.updateDictionaryEntry(apiFetch, uid, body),
)
export const useDeleteDictionaryEntry = writer(entries.deleteDictionaryEntry)
