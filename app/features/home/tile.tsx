/*
 * Draws one card of the dashboard, with its icon, text, chips and a tab that sticks out below. The
 * card lies above the tab through its z-index, and the tab slides down from behind it when the
 * tile is hovered or the tab gets keyboard focus. Nothing is opened here: the tab and the chip
 * that creates a style report to the parent through callbacks.
 */
import type { DashboardTile, DashboardTileChip } from './tiles'

interface TileProps {
  tile: DashboardTile
  onCreateStyle(): void
  /**
   * Gets the whole tile, so the parent has both the details and the icon at hand.
   */
  onOpenInfo(tile: DashboardTile): void
}

/**
 * A tile without a footnote has no tab, and so offers no way to its details.
 */
export function Tile({ tile, onCreateStyle, onOpenInfo }: TileProps) {
  const { icon, title, body, chips, footnote } = tile
  return (
    <article data-own-text="" className="group relative max-lg:last:col-span-2">
      <div className="relative z-10 flex h-full flex-col rounded-card border border-line bg-card p-4">
        <div className="flex items-center gap-3">
          <span className="grid size-10 shrink-0 place-items-center rounded-full bg-accent-soft/45">
            <img src={icon} alt="" className="size-5" />
          </span>
          <h2 className="text-lead font-semibold text-ink-strong">{title}</h2>
        </div>
        <p className="mt-3 text-balance text-ink-soft">{body}</p>
        <ul className="mt-auto flex flex-wrap gap-1 pt-3.5">
          {chips.map((chip) => (
            <li key={chip.label}>
              <Chip chip={chip} onCreateStyle={onCreateStyle} />
            </li>
          ))}
        </ul>
      </div>
      {footnote && (
        <button
          type="button"
          aria-label={`About ${title}`}
          onClick={() => onOpenInfo(tile)}
          className="absolute inset-x-4 bottom-0 h-11 translate-y-0 scroll-mb-10 rounded-b-card bg-ink pt-3.5 text-caption font-medium text-white transition-transform duration-200 ease-settle group-hover:translate-y-7 hover:bg-ink-strong focus-visible:translate-y-7"
        >
          {footnote}
        </button>
      )}
    </article>
  )
}

/**
 * Shared by both forms of chip, so that the button and the plain label keep the same height and
 * line up in one row.
 */
const chipLook = 'flex h-7 items-center gap-1 rounded-pill px-2 text-caption font-medium tracking-[-0.01em]'

function Chip({ chip, onCreateStyle }: { chip: DashboardTileChip } & Pick<TileProps, 'onCreateStyle'>) {
  const { label, icon, action } = chip
  // The action makes this chip a real button, which the keyboard can reach. Its icon is not drawn,
  // even if one is given.
  if (action === 'create-style') {
    return (
      <button
        type="button"
        onClick={onCreateStyle}
        className={`${chipLook} border border-line-strong text-accent-strong transition-colors hover:border-accent-strong hover:bg-accent-soft/40`}
      >
        {label}
      </button>
    )
  }
  // Chips without an action are mere labels, so they are spans and take no focus.
  return (
    <span className={`${chipLook} bg-paper text-ink-soft`}>
      {icon && <img src={icon} alt="" className="size-3.5" />}
      {label}
    </span>
  )
}
