import { useLayoutEffect, useRef, useState } from 'react'
import type { ToneWithApps } from '../../../../shared/tones/catalogue'
import { storedEdit, type ToneEdit } from './tone-edit'

interface Draft {
  /** The style that the draft belongs to. The dialog may go on with another one. */
  uid: string
  label?: string
  prompt?: string
  /** The prompt before its last refinement, to which the user can go back. */
  previousPrompt?: string
  /** Why the backend refuses the prompt. */
  rejection?: string
}

/** What has been changed about a style and is not saved yet. */
export function useDraft(tone: ToneWithApps) {
  const { uid } = tone
  const [latest, setLatest] = useState<Draft>({ uid })
  const draft: Draft = latest.uid === uid ? latest : { uid }
  const edit: ToneEdit = {
    ...storedEdit(tone),
    label: draft.label ?? tone.label,
    prompt: draft.prompt ?? tone.description,
  }
  const shownUid = useRef<string | null>(null)
  useLayoutEffect(() => {
    shownUid.current = uid
    return () => {
      shownUid.current = null
    }
  }, [uid])

  const change = (changes: Partial<Draft>): void =>
    setLatest((current) => ({ ...(current.uid === uid ? current : { uid }), ...changes }))
  return {
    draft,
    edit,
    change,
    /** Takes an answer that was asked for some time ago. It gives false when the dialog has left this style since. */
    changeIfShown(changes: Partial<Draft>): boolean {
      if (shownUid.current !== uid) return false
      change(changes)
      return true
    },
  }
}
