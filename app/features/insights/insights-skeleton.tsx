/*
 * Draws grey blocks in the layout of the insights page, so that little moves when the real cards
 * replace them. It takes no data: the counts are fixed, such as 7 blocks for a week and 42 for the
 * six weeks of a month. The last row is always drawn with three columns, although the loaded page
 * has two when there are no usage categories. Screen readers get one busy status with a label for
 * the whole outline. When the layout of a card changes, its counterpart here has to be changed by
 * hand.
 */
import { Skeleton } from '../../components/ui/skeleton'

/**
 * Gives the numbers from 0, so `times(3)` is 0, 1 and 2. They can serve as keys because these
 * lists never change their order or length.
 */
const times = (count: number) => Array.from({ length: count }, (_, index) => index)

/**
 * Adds the small radius only when the class names bring none of their own. Two radius classes on
 * one element would compete, and the order in the stylesheet would decide, not the order written
 * here. The check looks for the text "rounded" anywhere, so `rounded-full` and `rounded-pill` both
 * switch the default off.
 */
const SkeletonBlock = ({ className }: { className: string }) => (
  <Skeleton className={`${className.includes('rounded') ? '' : 'rounded-small'} ${className}`} />
)

/**
 * Stands for a round icon with its label, then a figure and a line below it. It is exported, so a
 * change to its size can reach beyond this outline, where it already appears seven times.
 */
export const SkeletonStatCell = () => (
  <div className="px-4">
    <div className="flex items-center gap-2">
      <SkeletonBlock className="size-8 rounded-full" />
      <SkeletonBlock className="h-3 w-20" />
    </div>
    <SkeletonBlock className="mt-3.5 h-5 w-16" />
    <SkeletonBlock className="mt-2 h-3 w-24" />
  </div>
)

/**
 * The icon and title that open each of the three panels in the last row.
 */
const SkeletonPanelHeader = () => (
  <div className="flex items-center gap-2.5">
    <SkeletonBlock className="size-8 rounded-full" />
    <SkeletonBlock className="h-4 w-28" />
  </div>
)

/** The outline of the page while its figures load. */
export const InsightsSkeleton = () => (
  <div role="status" aria-busy aria-label="Loading insights" className="space-y-6">
    <div className="flex h-40 flex-col justify-center gap-4 rounded-panel bg-accent-soft/45 px-7">
      <SkeletonBlock className="h-6 w-80" />
      <SkeletonBlock className="h-9 w-96 rounded-pill" />
    </div>
    <div className="rounded-card bg-paper">
      <div className="grid grid-cols-4 py-5">
        {times(4).map((cell) => (
          <SkeletonStatCell key={cell} />
        ))}
      </div>
      <div className="flex items-center gap-1.5 border-t border-card px-4 py-3.5">
        <SkeletonBlock className="mr-2.5 h-3 w-16" />
        {times(7).map((day) => (
          <SkeletonBlock key={day} className="size-7" />
        ))}
        <SkeletonBlock className="ml-auto h-3 w-28" />
        <SkeletonBlock className="h-3 w-24" />
      </div>
    </div>
    <div>
      <SkeletonBlock className="h-4 w-44" />
      <div className="mt-3.5 grid gap-3 lg:grid-cols-[0.38fr_1fr]">
        <div className="rounded-card bg-paper py-5">
          <SkeletonStatCell />
        </div>
        <div className="grid grid-cols-[1.45fr_1fr] rounded-card border border-line py-5">
          <SkeletonStatCell />
          <SkeletonStatCell />
        </div>
      </div>
    </div>
    <div className="grid gap-3 lg:grid-cols-[1.45fr_1fr_0.9fr]">
      <div className="space-y-4 rounded-card bg-paper p-4">
        <SkeletonPanelHeader />
        {times(6).map((row) => (
          <div key={row} className="flex items-center gap-2.5">
            <SkeletonBlock className="size-4" />
            <SkeletonBlock className="h-3 w-28" />
            <SkeletonBlock className="h-2 flex-1" />
            <SkeletonBlock className="h-3 w-7" />
          </div>
        ))}
        <div className="flex items-center gap-2 pt-3">
          <SkeletonBlock className="mr-auto h-3 w-24" />
          <SkeletonBlock className="size-5 rounded-full" />
          <SkeletonBlock className="h-3 w-20" />
        </div>
      </div>
      <div className="rounded-card bg-paper p-4">
        <SkeletonPanelHeader />
        <div className="mt-4 flex justify-between">
          <SkeletonBlock className="h-3 w-16" />
          <SkeletonBlock className="h-3 w-10" />
        </div>
        <div className="mt-4 grid grid-cols-7 gap-1">
          {times(7).map((initial) => (
            <SkeletonBlock key={initial} className="mx-auto mb-1 size-2.5" />
          ))}
          {times(42).map((day) => (
            <SkeletonBlock key={day} className="aspect-square" />
          ))}
        </div>
        <SkeletonBlock className="mt-4 ml-auto h-3 w-28" />
      </div>
      <div className="space-y-2 rounded-card bg-paper p-4">
        <SkeletonPanelHeader />
        {times(4).map((tile) => (
          <SkeletonBlock key={tile} className="h-14" />
        ))}
      </div>
    </div>
  </div>
)
