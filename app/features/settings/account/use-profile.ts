import { useMemo, useState } from 'react'
import { useAnalytics } from '../../../analytics/use-analytics'
import { useAccountInfo } from '../../../api/account/hooks'
import { useUpdateAccountProfile } from '../../../api/account/settings'
import { showSuccessToast } from '../../../components/ui/toasts'
import { useProfileAttributesSync } from '../../../profile/attributes'
import { useWritten } from '../../../storage'
import { countWords } from './persona/persona-text'
import {
  type AccountProfilePatch,
  changesOf,
  EMPTY_FORM,
  editsOf,
  type ProfileForm,
  readSavedProfile,
  toForm,
} from './profile-changes'

const NOT_SAVED = "Couldn't save your details. Please try again."
const about = { feature: 'account', surface: 'settings' }

/** The signed-in person's details: as the account has them, as they stand in the form, and how to save them. */
export function useProfile() {
  const query = useAccountInfo()
  const { data: account } = query
  const { mutateAsync: update } = useUpdateAccountProfile()
  const syncAttributes = useProfileAttributesSync()
  const { capture } = useAnalytics()
  const [form, setForm] = useState(EMPTY_FORM)
  const [error, setError] = useState<string | null>(null)
  const [isSaving, setSaving] = useState(false)

  const saved = useMemo(() => (account ? readSavedProfile(account) : null), [account])
  const stored = useMemo(() => (saved ? toForm(saved) : EMPTY_FORM), [saved])
  const [filledWith, setFilledWith] = useState(EMPTY_FORM)
  if (JSON.stringify(stored) !== JSON.stringify(filledWith)) {
    setFilledWith(stored)
    // The account may change while somebody writes, on another device too: they keep what they have written.
    setForm({ ...stored, ...editsOf(form, filledWith) })
  }
  const written = useWritten('persona', { persona: saved?.persona.trim() ?? '' })
  /** The persona as its editor last reported it, now or before the settings were closed; null until one is written. */
  const [writtenPersona, setWrittenPersona] = useState(written.isUnsaved ? written.form.persona : null)
  /** The persona that its editor suggests, for as long as it is in sight and nobody has changed it. */
  const [suggestedPersona, suggestPersona] = useState<string | null>(null)
  const persona = writtenPersona ?? suggestedPersona
  const changes = useMemo(() => (saved ? changesOf(form, persona, saved) : {}), [form, persona, saved])

  /** Whether there is something to save. While the account is read again after a save, there is not. */
  const hasChanges = Object.keys(changes).length > 0 && !query.isFetching
  const isOnlySuggested = writtenPersona === null && Object.keys(changes).join() === 'persona'

  async function save(): Promise<void> {
    if (!saved || Object.keys(changes).length === 0) return
    setError(null)
    setSaving(true)
    const { ok, message } = await update({ ...changes })
    setSaving(false)
    if (!ok) return setError(message?.trim() || NOT_SAVED)
    showSuccessToast('Saved.')
    report(changes)
    syncAttributes(form)
  }

  function report({ persona: newPersona, ...changed }: AccountProfilePatch): void {
    if (newPersona !== undefined) {
      capture('object_updated', {
        ...about,
        object_type: 'persona',
        update_type: saved?.persona.trim() ? 'edit' : 'create',
        word_count: countWords(newPersona),
      })
    }
    const hasNewRole = changed.designation !== undefined
    const hasNewCompany = changed.company_name !== undefined
    const fields = {
      name: changed.name !== undefined,
      company: hasNewCompany,
      designation: hasNewRole,
      social_links: changed.social_links !== undefined,
    }
    capture('account_profile_saved', {
      ...about,
      object_type: 'profile',
      update_type: 'edit',
      changed_fields: Object.entries(fields).flatMap(([name, hasChanged]) => (hasChanged ? [name] : [])),
      social_link_count: form.links.length,
      has_designation: form.designation !== '',
      designation: form.designation,
      company: form.company,
      previous_designation: hasNewRole ? saved?.designation : undefined,
      previous_company: hasNewCompany ? saved?.company : undefined,
    })
  }

  return {
    query,
    email: account?.user.email ?? '',
    form,
    savedPersona: saved?.persona ?? '',
    /** What stands in the editor of the persona; null until it is opened. */
    persona,
    writtenPersona,
    /**
     * Why the form could not be saved. There is no error when the account has it all the same, because only the answer
     * was lost.
     */
    error: Object.keys(changes).length > 0 ? error : null,
    isSaving,
    hasChanges,
    /** Whether somebody has changed something that isn't saved yet. */
    isUnsaved: hasChanges && !isOnlySuggested,
    edit(answers: Partial<ProfileForm>): void {
      setError(null)
      setForm((current) => ({ ...current, ...answers }))
    },
    editPersona(markdown: string | null): void {
      setError(null)
      setWrittenPersona(markdown)
      if (markdown === null) written.forget()
      else written.write({ persona: markdown.trim() })
    },
    suggestPersona,
    /** Whether the persona was written before the settings were opened, and isn't saved yet. */
    isPersonaEarlier: written.isEarlier && changes.persona !== undefined,
    save,
  }
}

export type Profile = ReturnType<typeof useProfile>
