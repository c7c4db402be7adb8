import { useState } from 'react'
import { useAnalytics } from '../../analytics/use-analytics'
import { useCreateDictionaryEntry } from '../../api/dictionary/hooks'
import { showErrorToast, showSuccessToast } from '../../components/ui/toasts'
import { TOUR_STEP_INDEX } from '../../tour/steps'
import { useTourStore } from '../../tour/store'
import { AddWordBar } from './add-word-bar'
import { about, refusalText } from './saving'
import { SUGGESTION_PILLS, SuggestionPill } from './suggestion-pill'
import { DEFAULT_FORM, formAfter, readWord } from './word-form'

export function AddWord() {
  const { capture } = useAnalytics()
  const { mutateAsync: create, isPending } = useCreateDictionaryEntry()
  const [form, setForm] = useState(DEFAULT_FORM)
  const [source, setSource] = useState<'manual' | 'suggestion'>('manual')

  async function add(): Promise<void> {
    const word = readWord(form)
    if (!word) return
    const result = await create({ ...word, isVocabulary: !form.correctMisspelling })
    if (!result.ok) return showErrorToast(refusalText(result, "Couldn't add that word. Please try again."))
    showSuccessToast('Added to your dictionary')
    capture('object_created', { ...about, source })
    setForm((now) => formAfter(form, now))
    setSource('manual')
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
              setForm({ correctMisspelling: true, from, to })
              setSource('suggestion')
            }}
          />
        ))}
      </div>
      {/* No message is shown while there is no connection: the transport has said so itself. What was typed stays. */}
      <AddWordBar
        form={form}
        isPending={isPending}
        onFormChange={setForm}
        onSubmit={() => void add().catch(() => {})}
      />
    </section>
  )
}
