import { PageTitle } from '../../components/page-title'
import { TabPage } from '../../components/tab-page'
import { printedKey, useRecordingShortcut } from '../../dictation/recording-shortcut'

export function DashboardPage() {
  const key = printedKey(useRecordingShortcut().label)
  return (
    <TabPage contentClassName="flex flex-col">
      <PageTitle>Home</PageTitle>
      <div className="m-auto flex flex-col items-center text-center">
        <kbd className="grid h-16 min-w-16 place-items-center rounded-card border border-line-strong bg-paper px-4 font-sans text-title font-semibold text-ink-strong shadow-[0_3px_0_var(--color-line-strong)]">
          {key}
        </kbd>
        <p className="mt-7 text-title font-semibold tracking-[-0.01em] text-ink-strong">
          Hold {key}, speak, release.
        </p>
        <p className="mt-2 text-ink-soft">Your words stand at the cursor, in whatever app you are in.</p>
      </div>
      <div className="h-10 shrink-0" />
    </TabPage>
  )
}
