/*
 * Adds words to the dictionary, typed by hand or filled in from a suggestion pill. Submitting
 * empties the form before the request is sent, so several requests can be under way while the user
 * types. When one is refused, its word goes back into the fields only if they are still empty. A
 * success is announced, recorded for analytics, and completes the tour's dictionary step if that
 * is the current one.
 */
import { useRef, useState } from 'react'
import { useAnalytics } from '../../analytics/use-analytics'
import { useCreateDictionaryEntry } from '../../api/dictionary/hooks'
import { showErrorToast, showSuccessToast } from '../../components/ui/toasts'
import { TOUR_STEP_INDEX } from '../../tour/steps'
import { useTourStore } from '../../tour/store'
import { AddWordBar } from './add-word-bar'
import { about, refusalText } from './saving'
import { SUGGESTION_PILLS, SuggestionPill } from './suggestion-pill'
import { DEFAULT_FORM, readWord, type WordForm } from './word-form'

export function AddWord() {
  const { capture } = useAnalytics()
  const { mutateAsync: create, isPending } = useCreateDictionaryEntry()
  const [form, setForm] = useState(DEFAULT_FORM)
  // add keeps the form of the render it was called from, so after the wait it needs this ref to
  // see what the fields hold now. Changes must go through change, which keeps the ref and the
  // state in step.
  const typed = useRef(form)
  const [source, setSource] = useState<'manual' | 'suggestion'>('manual')

  function change(next: WordForm): void {
    typed.current = next
    setForm(next)
  }

  /** Adds the word and makes room for the next one at once: whoever has a list types on while the word is sent. */
  async function add(): Promise<void> {
    const word = readWord(form)
    if (!word) return
    change(DEFAULT_FORM)
    setSource('manual')
    // No connection makes no answer, and the transport has said so itself.
    const result = await create({ ...word, isVocabulary: !form.correctMisspelling }).catch(() => null)
    if (!result?.ok) {
      // If "Quokka" is refused while "Zan" is being typed, "Zan" stays and the toast names
      // "Quokka", which is no longer visible anywhere. If the fields are empty, the word and its
      // switch setting are put back.
      const isFree = !typed.current.from && !typed.current.to
      if (isFree) change(form)
      const name = isFree ? 'that word' : `"${word.to}"`
      // Without a connection and with free fields, the returned word is enough, as the user has
      // already been told.
      if (result || !isFree) showErrorToast(refusalText(result, `Couldn't add ${name}. Please try again.`))
      return
    }
    showSuccessToast('Added to your dictionary')
    // source is still the value from when the word was submitted; the reset above affects only
    // later renders.
    capture('object_created', { ...about, source })
    const { isActive, currentStep } = useTourStore.get()
    if (isActive && currentStep === TOUR_STEP_INDEX.dictionary) useTourStore.markStepDone(currentStep)
  }
  return (
    <section aria-label="Add a word" className="mt-6">
      <div className="mb-3 flex flex-wrap gap-2">
        {SUGGESTION_PILLS.map((suggestion) => (
          <SuggestionPill
            key={suggestion.from}
            suggestion={suggestion}
            onApply={({ from, to }) => {
              change({ correctMisspelling: true, from, to })
              setSource('suggestion')
            }}
          />
        ))}
      </div>
      <AddWordBar form={form} isPending={isPending} onFormChange={change} onSubmit={() => void add()} />
    </section>
  )
}
