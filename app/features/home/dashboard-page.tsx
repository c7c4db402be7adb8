import { Pencil, Play } from 'lucide-react'
import { useState } from 'react'
import { useAnalytics } from '../../analytics/use-analytics'
import { deferred } from '../../components/deferred'
import { HeroBanner } from '../../components/hero-banner'
import { resource } from '../../components/resource'
import { TabPage } from '../../components/tab-page'
import { Button } from '../../components/ui/button'
import { IconButton } from '../../components/ui/icon-button'
import { Tooltip } from '../../components/ui/tooltip'
import { RecordingHint } from '../../dictation/shortcuts/recording-hint'
import {
  navigationEventFor,
  SETTINGS_OPEN_SECTION_KEY,
  STYLES_OPEN_CREATE_KEY,
} from '../../navigation/navigation'
import { remember } from '../../storage'
import { RecentHistory } from './recent-history'
import { type SeeInActionSlide, useSeeInActionSlides } from './slides'
import { Tile } from './tile'
import { TileInfoDialog } from './tile-info-dialog'
import { DASHBOARD_TILES, type DashboardTile } from './tiles'

/** The dialog is a script of its own, because the film player comes with it. */
const SeeInActionDialog = deferred(async () => (await import('./see-in-action-dialog')).SeeInActionDialog)

const noSlides: SeeInActionSlide[] = []

const button = {
  screen: 'dashboard',
  surface: 'main_window',
  control_type: 'button',
  source: 'dashboard',
}

/** Leads to the settings of the shortcuts. The settings read what is remembered for them when they open, once. */
function openShortcutSettings(): void {
  remember(SETTINGS_OPEN_SECTION_KEY, 'shortcuts')
  window.dispatchEvent(new Event(navigationEventFor('settings')))
}

export function DashboardPage() {
  const { capture } = useAnalytics()
  const [openTile, setOpenTile] = useState<DashboardTile | null>(null)
  const [isInAction, setInAction] = useState(false)
  const { data: slides = noSlides, isPending } = useSeeInActionSlides()

  function seeInAction(): void {
    capture('button_clicked', {
      ...button,
      button_id: 'see_widget_in_action',
      feature: 'onboarding',
      action_type: 'open_modal',
    })
    setInAction(true)
  }

  function openCreateStyle(): void {
    capture('button_clicked', {
      ...button,
      button_id: 'create_style',
      feature: 'styles',
      action_type: 'navigate',
    })
    remember(STYLES_OPEN_CREATE_KEY, '1')
    window.dispatchEvent(new Event(navigationEventFor('styles')))
  }

  return (
    <TabPage>
      <Hero onSeeInAction={seeInAction} />
      <section aria-label="What Wembrix can do" className="mt-6 grid grid-cols-2 gap-4 lg:grid-cols-3">
        {DASHBOARD_TILES.map((tile) => (
          <Tile key={tile.title} tile={tile} onCreateStyle={openCreateStyle} onOpenInfo={setOpenTile} />
        ))}
      </section>
      <RecentHistory />
      <TileInfoDialog
        info={openTile?.info ?? null}
        icon={openTile?.icon ?? null}
        onOpenChange={() => setOpenTile(null)}
      />
      {isInAction && (
        <SeeInActionDialog slides={slides} isLoading={isPending} onClose={() => setInAction(false)} />
      )}
    </TabPage>
  )
}

const Hero = ({ onSeeInAction }: { onSeeInAction(): void }) => (
  <HeroBanner
    imageSrc={resource('icons/gifs_onboarding/homepage_hero.gif')}
    imageClassName="right-4 bottom-0 h-46"
    className="bg-accent-soft/45 p-8 lg:pr-68"
  >
    <h1 className="text-display font-semibold tracking-[-0.02em] text-balance text-ink-strong">
      Speak. Wembrix cleans it up.
    </h1>
    <p className="mt-2 text-balance text-ink-soft">
      Wembrix fixes grammar, removes filler words and gives you polished text.
    </p>
    <div className="mt-5 flex flex-wrap items-center gap-x-4 gap-y-3 whitespace-nowrap text-ink-soft">
      <Button onClick={onSeeInAction}>
        <Play className="size-3.5 fill-current" aria-hidden />
        Wembrix in Action
      </Button>
      <span className="flex items-center gap-2">
        <RecordingHint />
        <Tooltip text="Change recording shortcut" side="bottom" delay={200}>
          <IconButton label="Change recording shortcut" size="small" onClick={openShortcutSettings}>
            <Pencil className="size-3.5" aria-hidden />
          </IconButton>
        </Tooltip>
      </span>
    </div>
  </HeroBanner>
)
