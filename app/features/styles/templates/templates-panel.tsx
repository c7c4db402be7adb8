/*
 * Lists the styles that a user can add: archived default styles first, then the library's
 * templates that match the search. Three queries feed it, and the user's own styles decide which
 * cards already read "Added". The first view waits until all three have been fetched; a failed one
 * is then named in a warning above whatever did load. Adding and restoring share one path that
 * does the work, marks the card and shows a toast. Searches are reported separately, after a pause
 * in typing.
 */
import { Plus } from 'lucide-react'
import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react'
import type { ToneListItem } from '../../../../shared/tones/catalogue'
import { useAnalytics } from '../../../analytics/use-analytics'
import { toUserMessage } from '../../../api/errors'
import type { ArchivedTone, LibraryTone } from '../../../api/tones/client'
import {
  toneKeys,
  useArchivedTones,
  useCreateToneFromTemplateWithData,
  useLibraryTones,
  useToneCategories,
  useToneList,
  useTonesReload,
  useUnarchiveTone,
} from '../../../api/tones/hooks'
import { Loaded, RetryButton } from '../../../components/loaded'
import { Banner } from '../../../components/ui/banner'
import { showErrorToast, showSuccessToast } from '../../../components/ui/toasts'
import { CardsSkeleton } from '../cards-skeleton'
import {
  type TagBadge as Badge,
  buildCategoryColorIndex,
  capitalize,
  getTagBadgeStyle,
  normalizeTag,
} from '../tags'
import { TemplateCard } from './template-card'

/**
 * How long, in milliseconds, the search has to stay unchanged before it is reported.
 */
const SEARCH_SETTLED_MS = 350
/**
 * Fields shared by every analytics event of this panel.
 */
const about = { object_type: 'style', feature: 'styles', surface: 'main_window' }
/**
 * One constant array for the time before the list loads. A new [] on each render would look like a
 * change to the memo of ownIds and rebuild the set every time.
 */
const noTones: ToneListItem[] = []

interface TemplatesPanelProps {
  /**
   * Matched here against templates that are already loaded, whereas the category is handed to the
   * library query.
   */
  searchQuery: string
  category: string
}

/** Ready-made styles: the default ones that the user has put away, and the library's templates. */
export function TemplatesPanel({ searchQuery, category }: TemplatesPanelProps) {
  const { capture } = useAnalytics()
  const library = useLibraryTones(category)
  const archived = useArchivedTones()
  const own = useToneList()
  const { data: tones = noTones } = own
  const { data: categories = [] } = useToneCategories()
  // mutateAsync returns a promise that rejects on failure, which is what lets add() below await
  // the work and catch its error.
  const { mutateAsync: copyTemplate } = useCreateToneFromTemplateWithData()
  const { mutateAsync: restore } = useUnarchiveTone()
  // The uids added since the panel was mounted. They mark a card as added without waiting for the
  // user's own list to contain the new style.
  const [addedUids, setAddedUids] = useState<ReadonlySet<string>>(new Set())

  const colors = useMemo(() => buildCategoryColorIndex(categories), [categories])
  /** The ids of the user's styles, and of what these were made from. */
  const ownIds = useMemo(
    () =>
      new Set(tones.flatMap(({ id, templateId, copiedFromToneUid }) => [id, templateId, copiedFromToneUid])),
    [tones],
  )
  // A template with the uid "pitch" counts as added when some style of the user has
  // copiedFromToneUid "pitch". The null check matters: a style made from no template can put null
  // into ownIds, and without the check every template lacking a templateId would then match it.
  const isAdded = (uid: string, templateId: string | null) =>
    addedUids.has(uid) || ownIds.has(uid) || (templateId !== null && ownIds.has(templateId))

  // A blank search becomes '', which every text includes, so all templates stay.
  const wanted = searchQuery.trim().toLowerCase()
  // Stays undefined while the library has no data, which isReady and the search report both tell
  // apart from an empty result.
  const found = library.data?.filter(({ label, promptDescription, tag }) =>
    [label, promptDescription, tag ?? ''].some((text) => text.toLowerCase().includes(wanted)),
  )
  useSearchReport(searchQuery, category, found?.length)

  // Runs the work and turns its outcome into a toast. Failures end here, so the returned promise
  // resolves either way and the card can simply wait for it. The uid is marked after the work has
  // succeeded, so a failed add leaves the button in place.
  async function add(uid: string, work: () => Promise<unknown>, done: string, failed: string): Promise<void> {
    try {
      await work()
      // Copies the set because React skips an update that returns the same object. Starting from
      // the current value keeps both marks when two adds finish close together.
      setAddedUids((added) => new Set(added).add(uid))
      showSuccessToast(done)
    } catch (error) {
      showErrorToast(toUserMessage(error, failed))
    }
  }

  // The uid marked and reported is the template's own, not that of the new style, because
  // isAdded() looks cards up by the template's uid.
  const addTemplate = ({ uid, label, tag }: LibraryTone) =>
    add(
      uid,
      async () => {
        // Awaited before the event is captured, so a copy that fails is not counted as created.
        await copyTemplate(uid)
        capture('object_created', {
          ...about,
          object_source: 'library',
          object_id: uid,
          object_label: label,
          object_category: tag ?? undefined,
          source: 'prompt_library',
        })
      },
      'Style added. Assign it to apps from Styles.',
      "Couldn't add that style. Please try again.",
    )

  // Takes the same path as a template, but brings back a style that the user already had, hence an
  // update event rather than a creation.
  const restoreDefault = ({ uid, label }: ArchivedTone) =>
    add(
      uid,
      async () => {
        await restore(uid)
        capture('object_updated', {
          ...about,
          update_type: 'unarchive',
          object_id: uid,
          object_label: label,
        })
      },
      'Style restored to Styles',
      "Couldn't restore that style. Please try again.",
    )

  // The tag "Email drafts" gives the key "email", the label "Email" and the colour stored under
  // "email", or the fallback colour if there is none. A null or blank tag gives no badge.
  const badgeOf = (tag: string | null): Badge | null => {
    const key = normalizeTag(tag)
    return key ? { label: capitalize(key), style: getTagBadgeStyle(key, colors) } : null
  }

  // Archived styles that aren't system ones are left out. Neither the search nor the category
  // narrows this list, so these cards stay while the user searches.
  const defaults = archived.data?.filter(({ source }) => source === 'system') ?? []
  const reload = useTonesReload(toneKeys.all)
  const lists = [library, archived, own]
  // Covers all three lists, since the retry reloads them together.
  const isFetching = lists.some((list) => list.isFetching)
  // The first answers are waited for together, so that no card moves under the pointer. A list that couldn't be read
  // holds up no other.
  const isReady = lists.every((list) => list.isFetched) && (found !== undefined || defaults.length > 0)
  // If the library fails and there are no default styles, isReady stays false. The banner is then
  // left out and Loaded receives no data along with the library's error. With even one default
  // style, the cards show and the banner names what is lacking.
  return (
    <>
      {isReady && !lists.every((list) => list.data) && (
        <Banner
          look="warning"
          className="mb-5"
          action={<RetryButton size="small" onRetry={() => void reload()} isRetrying={isFetching} />}
        >
          {!library.data && <p>The templates couldn't be loaded.</p>}
          {!archived.data && <p>Any default styles that you moved here couldn't be loaded.</p>}
          {!own.data && (
            <p>Your own styles couldn't be loaded, so some of these may be among them already.</p>
          )}
        </Banner>
      )}
      <Loaded
        query={{
          data: isReady ? { found: found ?? [], defaults } : undefined,
          isError: library.isError,
          isFetching,
          refetch: reload,
        }}
        skeleton={<CardsSkeleton count={6} />}
        failed="The templates couldn't be loaded. Check your connection and try again."
        isEmpty={(shown) => shown.found.length + shown.defaults.length === 0}
        empty={
          <p className="py-16 text-center text-ink-soft">
            {library.data?.length === 0
              ? 'No templates yet. Check back soon.'
              : 'No templates match your search.'}
          </p>
        }
      >
        {(shown) => (
          <>
            {shown.defaults.length > 0 && (
              <Section title="Default Styles">
                {shown.defaults.map((tone) => (
                  <TemplateCard
                    key={tone.uid}
                    label={tone.label}
                    prompt={tone.description}
                    badge={badgeOf(tone.tag)}
                    isAdded={isAdded(tone.uid, tone.templateId)}
                    isDimmed
                    action="Add to my styles"
                    onAdd={() => restoreDefault(tone)}
                  />
                ))}
              </Section>
            )}
            {shown.found.length > 0 && (
              <Section title={shown.defaults.length > 0 ? 'Templates' : null}>
                {shown.found.map((template) => (
                  <TemplateCard
                    key={template.uid}
                    label={template.label}
                    prompt={template.promptDescription}
                    badge={badgeOf(template.tag)}
                    isAdded={isAdded(template.uid, template.templateId)}
                    action={
                      <>
                        <Plus className="size-3.5" aria-hidden />
                        Add
                      </>
                    }
                    onAdd={() => addTemplate(template)}
                  />
                ))}
              </Section>
            )}
          </>
        )}
      </Loaded>
    </>
  )
}

/** Records a search once nobody has typed for a moment, and each text only once. */
function useSearchReport(searchQuery: string, category: string, count: number | undefined): void {
  const { capture } = useAnalytics()
  // A ref, because remembering the last reported text must not cause a render.
  const lastSearch = useRef('')
  const query = searchQuery.trim()
  // Each change of text, category or count clears the pending timer and starts anew. Typing "em"
  // with 100 ms between the letters reports "em" alone, 350 ms after the last letter.
  useEffect(() => {
    // Emptying the field forgets the last text, so the same search typed again later is reported
    // again. The next line then returns, so an empty search is never reported.
    if (query === '') lastSearch.current = ''
    // An undefined count means that the library hasn't loaded; the effect runs again once there is
    // a number.
    if (query === lastSearch.current || count === undefined) return
    const timer = setTimeout(() => {
      // Noted when the timer fires, not when it is set. Otherwise a new count during the pause
      // would cancel the timer, find the text already noted and lose the search.
      lastSearch.current = query
      capture('object_searched', {
        ...about,
        search_query: query,
        results_count: count,
        has_results: count > 0,
        category,
      })
    }, SEARCH_SETTLED_MS)
    return () => clearTimeout(timer)
  }, [query, category, count, capture])
}

/**
 * A null title leaves out the heading, as when templates are the sole section.
 */
const Section = ({ title, children }: { title: string | null; children: ReactNode }) => (
  <section className="mb-8 animate-appear">
    {title && <h2 className="mb-3 text-lead font-semibold text-ink-strong">{title}</h2>}
    <ul className="grid grid-cols-2 gap-4 lg:grid-cols-3">{children}</ul>
  </section>
)
