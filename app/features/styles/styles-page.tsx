/*
 * Lays out the page for styles: a banner, the two tabs with a shared search field and filter
 * button, and the dialog for a new style. The page loads the tones and holds the open tab, the
 * search and filter of both tabs and whether the dialog is open. The panels below receive these as
 * props and do their own filtering. Creation can start from the button here, from the card in the
 * grid or from a request stored before the page was opened.
 */
import { ListFilter, Plus } from 'lucide-react'
import { useEffect, useMemo, useState } from 'react'
import { getOsForApiFromNavigator } from '../../analytics/client'
import { toneKeys, useLibraryTones, useTonesReload, useTonesWithApps } from '../../api/tones/hooks'
import { Loaded } from '../../components/loaded'
import { PageTitle } from '../../components/page-title'
import { StepTransition } from '../../components/step-transition'
import { TabPage } from '../../components/tab-page'
import { Button } from '../../components/ui/button'
import { Select } from '../../components/ui/select'
import { Tabs } from '../../components/ui/tabs'
import { STYLES_OPEN_CREATE_KEY, takeRequest } from '../../navigation/navigation'
import { recall } from '../../storage'
import { CardsSkeleton } from './cards-skeleton'
import { CreateStyleDialog } from './editing/create-style-dialog'
import { StylesComponent } from './grid/my-styles'
import { SearchField } from './search-field'
import { StylesBanner } from './styles-banner'
import {
  buildLibraryTagIndex,
  buildToneTagOptions,
  TEMPLATE_CATEGORIES,
  TEMPLATE_CATEGORY_LABELS,
  TONE_TAG_ALL,
} from './tags'
import { TemplatesPanel } from './templates/templates-panel'

const SWITCH = { duration: 200, easing: 'ease-out' }
const SWITCH_DISTANCE = 8

const TABS = [
  { value: 'styles', label: 'My Styles' },
  { value: 'templates', label: 'Templates' },
] as const
/**
 * Derived from the list above, so a new tab there also needs an entry in the views, or the types
 * no longer fit.
 */
type Tab = (typeof TABS)[number]['value']

interface View {
  search: string
  /** The tag or the category whose styles are shown. */
  filter: string
}
/**
 * Both tabs start from this one object, so it must not be changed in place; show makes a copy for
 * each change.
 */
const everything: View = { search: '', filter: TONE_TAG_ALL }

const categoryOptions = TEMPLATE_CATEGORIES.map((value) => ({
  value,
  label: TEMPLATE_CATEGORY_LABELS[value],
}))

export function StylesPage() {
  const { data, isError, isFetching } = useTonesWithApps(getOsForApiFromNavigator())
  const reload = useTonesReload(toneKeys.all)
  const { data: templates } = useLibraryTones()
  const [tab, setTab] = useState<Tab>('styles')
  /** Each tab keeps its own search and filter. */
  const [views, setViews] = useState<Record<Tab, View>>({ styles: everything, templates: everything })
  // The request is read while the first state is made, so the dialog is there from the first
  // render and does not pop up after it.
  const [isCreating, setCreating] = useState(() => recall(STYLES_OPEN_CREATE_KEY) === '1')
  // Taking the request has an effect outside the component, so it waits until the page is mounted.
  // The void keeps its result from being returned, since React would treat that as a cleanup
  // function.
  useEffect(() => void takeRequest(STYLES_OPEN_CREATE_KEY), [])

  // Until both queries have answered, the options are built from empty lists.
  const tagOptions = useMemo(
    () => buildToneTagOptions(data ?? [], buildLibraryTagIndex(templates ?? [])),
    [data, templates],
  )
  const view = views[tab]
  // Changes are merged into the latest state, so several calls in a row all count, and the other
  // tab's view is left alone.
  const show = (which: Tab, changes: Partial<View>) =>
    setViews((current) => ({ ...current, [which]: { ...current[which], ...changes } }))
  // If the last style with the chosen tag goes, its option goes too, and the grid would stay empty
  // under a filter that the menu no longer offers. Falling back during the render avoids showing
  // that state. The options must therefore always contain the value for all tags: without it, this
  // condition would stay true and React would render over and over until it gave up.
  if (!tagOptions.some(({ value }) => value === views.styles.filter)) show('styles', { filter: TONE_TAG_ALL })

  // The search field and the filter read and write the view of the open tab, so switching tabs
  // brings back what was set there. The direction follows the order of the tabs, with Templates to
  // the right of My Styles. An empty list stands in for the tones in the dialog, which can be
  // opened before they are loaded.
  return (
    <TabPage>
      <PageTitle>Styles</PageTitle>
      <StylesBanner />
      <Tabs<Tab>
        label="Styles"
        value={tab}
        onChange={setTab}
        tabs={TABS}
        className="mt-6"
        beside={
          <>
            <SearchField
              label="Search"
              value={view.search}
              onChange={(search) => show(tab, { search })}
              className="ml-auto w-56"
            />
            <Select
              label="Filter"
              value={view.filter}
              items={tab === 'styles' ? tagOptions : categoryOptions}
              onChange={(filter) => show(tab, { filter })}
              className={`grid size-9 shrink-0 place-items-center rounded-control border transition-colors ${
                view.filter === TONE_TAG_ALL
                  ? 'border-edge bg-card text-ink-soft hover:border-ink-soft'
                  : 'border-accent bg-accent-soft/60 text-accent-strong'
              }`}
              contentClassName="min-w-44"
              trigger={() => <ListFilter className="size-4" aria-hidden />}
            />
            <Button onClick={() => setCreating(true)}>
              <Plus className="size-4" aria-hidden />
              Create Style
            </Button>
          </>
        }
      >
        <StepTransition
          step={tab}
          direction={tab === 'styles' ? -1 : 1}
          distance={SWITCH_DISTANCE}
          timing={SWITCH}
          className="pt-5"
        >
          {tab === 'styles' ? (
            <Loaded
              query={{ data, isError, isFetching, refetch: reload }}
              skeleton={<CardsSkeleton count={4} />}
              failed="Your styles couldn't be loaded. They are safe: check your connection and try again."
            >
              {(loaded) => (
                <StylesComponent
                  tones={loaded}
                  searchQuery={view.search}
                  tagFilter={view.filter}
                  onRequestCreateStyle={() => setCreating(true)}
                />
              )}
            </Loaded>
          ) : (
            <TemplatesPanel searchQuery={view.search} category={view.filter} />
          )}
        </StepTransition>
      </Tabs>
      {isCreating && (
        <CreateStyleDialog
          tones={data ?? []}
          onCreated={() => {
            // The search and the filter are cleared, so that the new style is seen.
            setCreating(false)
            setTab('styles')
            // The tab is named outright, because the variable still holds the old one in this
            // call: after a creation from Templates, using it would clear the wrong view. The
            // search and category of Templates are kept.
            show('styles', everything)
          }}
          onClose={() => setCreating(false)}
        />
      )}
    </TabPage>
  )
}
