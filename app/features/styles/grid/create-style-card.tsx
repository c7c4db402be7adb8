/*
 * Draws the dashed card with which a new style is begun, and leaves the opening of the dialog to
 * its parent.
 */
import { Plus } from 'lucide-react'

/**
 * The grid's spotlight finds this button by its data-tour-target, so that value must stay the same
 * in both places.
 */
export const CreateStyleCard = ({ onClick }: { onClick(): void }) => (
  <button
    type="button"
    data-own-text=""
    data-tour-target="create-style-card"
    onClick={onClick}
    className="group flex min-h-42 w-full flex-col items-center justify-center gap-1 rounded-card border-2 border-dashed border-line-strong p-4 transition-colors hover:border-accent hover:bg-accent-soft/20"
  >
    <span className="mb-2 grid size-10 place-items-center rounded-full bg-accent-soft/60 text-accent-strong transition-transform duration-200 group-hover:scale-110 group-hover:rotate-90">
      <Plus className="size-5" aria-hidden />
    </span>
    <span className="font-semibold text-ink-strong">Create Style</span>
    <span className="text-caption text-ink-soft">Name it, prompt it, apply it.</span>
  </button>
)
