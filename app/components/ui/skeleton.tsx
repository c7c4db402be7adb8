/** Stands where something will be, in its shape: give it the size and the corners. */
export const Skeleton = ({ className = 'h-4 w-full rounded-small' }: { className?: string }) => (
  <span className={`block animate-pulse bg-line/70 ${className}`} aria-hidden />
)

/** Stands for the lines of a text that is still on its way. */
export const SkeletonText = ({ lines = 3 }: { lines?: number }) => (
  <span className="flex w-full min-w-0 flex-1 flex-col gap-2">
    {Array.from({ length: lines }, (_, line) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: lines without a text have nothing else.
      <Skeleton key={line} className={`h-3.5 rounded-small ${line === lines - 1 ? 'w-2/3' : 'w-full'}`} />
    ))}
  </span>
)
