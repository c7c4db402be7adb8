import { Skeleton } from '../../components/ui/skeleton'

/** The outlines of cards that are still being loaded. */
export const CardsSkeleton = ({ count }: { count: number }) => (
  <div className="grid grid-cols-2 gap-4 lg:grid-cols-3">
    {Array.from({ length: count }, (_, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: they have nothing else.
      <div key={index} className="flex min-h-42 flex-col gap-3 rounded-card border border-line p-4">
        <Skeleton className="mt-5 h-5 w-1/2 rounded-small" />
        <Skeleton className="h-4 w-11/12 rounded-small" />
        <Skeleton className="mt-auto h-8 w-20 rounded-small" />
      </div>
    ))}
  </div>
)
