/*
 * Explains one dashboard tile in a dialog: how it works, what to keep in mind, an example that
 * works beside one that doesn't, and an optional footnote. The texts come in as one record and are
 * spread over two kinds of section, bulleted lists and single examples, which share the same round
 * badge. The parent decides whether the dialog is open by passing the record or null.
 */
import { Check, Info, Lightbulb, type LucideIcon, TriangleAlert, X } from 'lucide-react'
import { Button } from '../../components/ui/button'
import { Dialog } from '../../components/ui/dialog'
import type { TileInfo } from './tiles'

interface TileInfoDialogProps {
  /**
   * Null means closed. The dialog keeps no open state of its own.
   */
  info: TileInfo | null
  icon: string | null
  /**
   * Called with false alone here, from the button and from the dialog's own onClose; the parent
   * must then set info to null.
   */
  onOpenChange(open: boolean): void
}

export function TileInfoDialog({ info, icon, onOpenChange }: TileInfoDialogProps) {
  if (!info) return null
  const close = () => onOpenChange(false)
  // The title is given to Dialog but hidden there, and drawn again beside the icon. That visible
  // row is aria-hidden, so that it isn't announced a second time.
  return (
    <Dialog
      title={info.title}
      hideTitle
      description={<span className="sr-only">About {info.title}</span>}
      closeButton={false}
      onClose={close}
      className="h-fit w-[440px] overflow-y-auto p-6"
    >
      <div className="flex items-center gap-3" aria-hidden>
        {icon && (
          <span className="grid size-11 place-items-center rounded-full bg-accent-soft/45">
            <img src={icon} alt="" className="size-5.5" />
          </span>
        )}
        <p className="text-title font-semibold text-ink-strong">{info.title}</p>
      </div>
      <Points icon={Lightbulb} look="bg-accent-soft/50 text-accent-strong" title="How it works">
        {info.can}
      </Points>
      <Points icon={TriangleAlert} look="bg-pro-soft text-[#8A6A00]" title="Keep in mind">
        {info.warning}
      </Points>
      <div className="mt-6 grid grid-cols-2 gap-3">
        <Example icon={Check} look="bg-success/12 text-success" title="Works">
          {info.works}
        </Example>
        <Example icon={X} look="bg-danger-soft text-danger" title="Doesn't work">
          {info.notAllowed}
        </Example>
      </div>
      {info.footnote && (
        <p className="mt-4 flex items-center gap-2 text-caption text-ink-soft">
          <Info className="size-4 shrink-0" aria-hidden />
          {info.footnote}
        </p>
      )}
      <Button className="mt-6 h-11 w-full" onClick={close}>
        Got it
      </Button>
    </Dialog>
  )
}

interface BadgeProps {
  icon: LucideIcon
  look: string
}

/**
 * The prop is renamed to Icon because JSX takes a lowercase tag for an HTML element, not a
 * component.
 */
const Badge = ({ icon: Icon, look }: BadgeProps) => (
  <span className={`grid size-6 shrink-0 place-items-center rounded-full ${look}`} aria-hidden>
    <Icon className="size-3.5" strokeWidth={2.25} />
  </span>
)

/**
 * The rest pattern gathers icon and look and hands them on to Badge. Each point is its own key, so
 * the points of one list must differ from each other.
 */
const Points = ({ title, children, ...badge }: BadgeProps & { title: string; children: string[] }) => (
  <section className="mt-5">
    <h3 className="flex items-center gap-2.5 font-semibold text-ink-strong">
      <Badge {...badge} />
      {title}
    </h3>
    <ul className="mt-2 list-disc space-y-1 pl-12 text-ink-soft marker:text-ink-faint">
      {children.map((point) => (
        <li key={point}>{point}</li>
      ))}
    </ul>
  </section>
)

/**
 * Takes a single string where Points takes a list, so it draws a paragraph and needs no keys.
 */
const Example = ({ title, children, ...badge }: BadgeProps & { title: string; children: string }) => (
  <section className="rounded-control bg-paper p-3.5">
    <h3 className="flex items-center gap-2 text-caption font-semibold text-ink-strong">
      <Badge {...badge} />
      {title}
    </h3>
    <p className="mt-2 text-ink-soft">{children}</p>
  </section>
)
