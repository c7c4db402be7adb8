/*
 * Puts the dictionary page together: tour hints, a banner, the form for new words and the list of
 * saved ones. The list comes from a query that runs only for signed-in users, and Loaded chooses
 * between its skeleton, failure, empty and filled views. A load error is also raised as a toast.
 * The form and the list are not wired together here; each uses the dictionary hooks on its own.
 */
import { useEffect } from 'react'
import { useDictionary } from '../../api/dictionary/hooks'
import { toUserMessage } from '../../api/errors'
import { useAuth } from '../../api/session/auth'
import { HeroBanner } from '../../components/hero-banner'
import { Loaded } from '../../components/loaded'
import { PageTitle } from '../../components/page-title'
import { resource } from '../../components/resource'
import { TabPage } from '../../components/tab-page'
import { showErrorToast } from '../../components/ui/toasts'
import { TourSpotlight } from '../../tour/spotlight'
import { TOUR_STEP_INDEX } from '../../tour/steps'
import { useTour } from '../../tour/store'
import { TourTooltip } from '../../tour/tooltip'
import { AddWord } from './add-word'
import { Entries } from './entries'

export function DictionaryPage() {
  const { apiFetch, isAuthenticated, isLoading } = useAuth()
  const dictionary = useDictionary({ apiFetch, enabled: isAuthenticated })
  const { error } = dictionary
  // Tied to the error object, so re-rendering with the same error does not repeat the toast.
  useEffect(() => {
    if (error) showErrorToast(toUserMessage(error, "Couldn't load your dictionary. Please try again."))
  }, [error])

  // Words that are already loaded stay on screen even if the session is not authenticated at the
  // moment; only without them does this message replace the page. isLoading keeps it from asking
  // for a sign-in while the session is still being determined.
  if (!isAuthenticated && !dictionary.data) {
    return (
      <TabPage>
        <p>{isLoading ? 'Loading your dictionary…' : 'Sign in to see your dictionary.'}</p>
      </TabPage>
    )
  }
  // AddWord stands outside Loaded, so words can be added while the list is loading or has failed.
  // It also means that the elements the tour hints point to exist in those states.
  return (
    <TabPage>
      <TourHints />
      <PageTitle>Dictionary</PageTitle>
      <HeroBanner
        imageSrc={resource('icons/gifs_onboarding/language_preference.gif')}
        imageAlt="Monkey teaching Wembrix new words"
        imageClassName="right-6 bottom-0 h-40"
        className="mt-6 bg-accent-soft/45 p-7 lg:pr-64"
      >
        <h2 className="text-title font-semibold text-ink-strong">Teach Wembrix your language</h2>
        <p className="mt-1.5 text-balance text-ink-soft">
          Add names, abbreviations, jargon, acronyms, and custom words so every dictation sounds like you.
        </p>
        <p className="mt-3 text-caption text-ink-soft">New words are saved to Wembrix Notes too.</p>
      </HeroBanner>
      <AddWord />
      <Loaded
        query={dictionary}
        skeleton={<p className="py-10 text-center text-ink-soft">Loading entries...</p>}
        failed="Your words couldn't be loaded. They are safe: check your connection and try again."
        isEmpty={(entries) => entries.length === 0}
        empty={<NoWords />}
      >
        {(entries) => <Entries entries={entries} />}
      </Loaded>
    </TabPage>
  )
}

/** The hints of the tour's step about the dictionary, in which people add a word. */
function TourHints() {
  // The selectors below must match the data-tour-target attributes in AddWordBar: the spotlight
  // takes the whole form, the tooltip its button.
  const { isActive, currentStep, getStepStatus } = useTour()
  const { dictionary } = TOUR_STEP_INDEX
  // The step can remain the current one after it is done. Adding a word marks it done, and that
  // alone hides the hints.
  const isShown = isActive && currentStep === dictionary && getStepStatus(dictionary) !== 'done'
  return (
    <>
      <TourSpotlight active={isShown} targetSelector='[data-tour-target="dictionary-add-word"]' />
      <TourTooltip
        active={isShown}
        targetSelector='[data-tour-target="dictionary-add-word-button"]'
        text="Add words Wembrix should always recognize and spell correctly."
      />
    </>
  )
}

/**
 * The text says "above", which holds as long as the page renders the form before the list.
 */
const NoWords = () => (
  <div className="flex flex-col items-center py-10 text-center">
    <img src={resource('icons/sleepy-monkey.svg')} alt="Monkey working at a computer" className="h-40" />
    <p className="mt-4 text-ink-soft">No words yet. Add one above so Wembrix spells it your way.</p>
  </div>
)
