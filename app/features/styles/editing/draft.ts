import { useLayoutEffect, useRef, useState } from 'react'
import type { ToneWithApps } from '../../../../shared/tones/catalogue'
import { useWritten } from '../../../storage'
import { storedEdit, type ToneEdit } from './tone-edit'

type Text = Pick<ToneEdit, 'label' | 'prompt'>

interface Notes {
  /** The prompt before its last refinement, to which the user can go back. */
  previousPrompt?: string
  /** Why the backend refuses the prompt. */
  rejection?: string
}

/** What has been changed about a style and is not saved yet. The dialog may go on with another style. */
export function useDraft(tone: ToneWithApps) {
  const { uid } = tone
  const written = useWritten(`style ${uid}`, storedEdit(tone))
  const [latest, setLatest] = useState<Notes & { uid: string }>({ uid })
  const notes: Notes = latest.uid === uid ? latest : {}
  const shownUid = useRef<string | null>(null)
  useLayoutEffect(() => {
    shownUid.current = uid
    return () => {
      shownUid.current = null
    }
  }, [uid])

  function change(text: Partial<Text>, noted: Notes = {}): void {
    written.write(text)
    setLatest((current) => ({ ...(current.uid === uid ? current : { uid }), ...noted }))
  }
  return {
    written,
    notes,
    edit: written.form,
    change,
    /** Takes an answer that was asked for some time ago. It gives false when the dialog has left this style since. */
    changeIfShown(text: Partial<Text>, noted?: Notes): boolean {
      if (shownUid.current !== uid) return false
      change(text, noted)
      return true
    },
  }
}
