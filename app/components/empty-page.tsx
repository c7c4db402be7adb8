import type { LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import { PageTitle } from './page-title'
import { TabPage } from './tab-page'

interface EmptyNoteProps {
  icon: LucideIcon
  children: ReactNode
}

/** Says what a place is for while it has nothing to show. */
export function EmptyNote({ icon: Icon, children }: EmptyNoteProps) {
  return (
    <div className="m-auto flex max-w-[340px] flex-col items-center gap-5 text-center text-ink-soft">
      <span className="grid size-14 place-items-center rounded-card bg-accent-soft/50 text-accent-strong">
        <Icon className="size-6" strokeWidth={1.75} aria-hidden />
      </span>
      <p className="text-balance">{children}</p>
    </div>
  )
}

export function EmptyPage({ title, ...note }: EmptyNoteProps & { title: string }) {
  return (
    <TabPage contentClassName="flex flex-col">
      <PageTitle>{title}</PageTitle>
      <EmptyNote {...note} />
      {/* As much below the note as the title takes above it. */}
      <div className="h-10 shrink-0" />
    </TabPage>
  )
}
