import { CloudOff } from 'lucide-react'
import type { ReactNode } from 'react'
import { Button } from './ui/button'

interface RetryButtonProps {
  onRetry(): void
  isRetrying?: boolean
  size?: 'small'
}

export const RetryButton = ({ onRetry, isRetrying, size }: RetryButtonProps) => (
  <Button look="secondary" size={size} onClick={onRetry} disabled={isRetrying}>
    {isRetrying ? 'Trying…' : 'Try again'}
  </Button>
)

interface FailedNoteProps extends RetryButtonProps {
  children?: ReactNode
}

/** Says that something could not be loaded, and offers to try again. */
export function FailedNote({
  children = "This couldn't be loaded. Check your connection and try again.",
  ...retry
}: FailedNoteProps) {
  return (
    <div role="alert" className="m-auto flex flex-col items-center gap-5 py-10 text-center text-ink-soft">
      <span className="grid size-14 place-items-center rounded-card bg-accent-soft/50 text-accent-strong">
        <CloudOff className="size-6" strokeWidth={1.75} aria-hidden />
      </span>
      <p className="max-w-[340px] text-balance">{children}</p>
      <RetryButton {...retry} />
    </div>
  )
}

interface Query<T> {
  data: T | null | undefined
  isError?: boolean
  isFetching?: boolean
  refetch(): unknown
}

interface LoadedProps<T> {
  query: Query<T>
  /** What is shown while the data loads, in the shape of the content. */
  skeleton: ReactNode
  failed?: ReactNode
  /** What is shown in place of the content when there is nothing in it. */
  empty?: ReactNode
  isEmpty?(data: T): boolean
  children(data: T): ReactNode
}

/**
 * Shows whatever is loaded in its four states. What was loaded once stays when a later reading fails. An answer
 * without data is a failure, never an empty list.
 */
export function Loaded<T>({ query, skeleton, failed, empty, isEmpty, children }: LoadedProps<T>) {
  const { data, isError, isFetching, refetch } = query
  if (data !== undefined && data !== null) return empty && isEmpty?.(data) ? empty : children(data)
  if (isError || data === null) {
    return (
      <FailedNote onRetry={() => void refetch()} isRetrying={isFetching}>
        {failed}
      </FailedNote>
    )
  }
  return (
    <div role="status" aria-label="Loading">
      {skeleton}
    </div>
  )
}
