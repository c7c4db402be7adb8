/*
 * Shows past payments in a table, one page at a time. The page number held here goes to
 * `useBillingHistory`, and what comes back decides what the frame shows: a `RecordRow` for each
 * record, placeholder rows while nothing has arrived yet, a note that there are no payments, or a
 * failure with a retry. `Pages` below the table changes the number, which makes the hook ask for
 * another page. Header, placeholder and record cells share one column order and must change
 * together.
 */
import { Clock } from 'lucide-react'
import { useState } from 'react'
import { RECORDS_PER_PAGE, useBillingHistory } from '../../../api/billing/hooks'
import type { BillingHistoryPage } from '../../../api/billing/payments'
import { FailedNote } from '../../../components/loaded'
import { Button } from '../../../components/ui/button'
import { Skeleton } from '../../../components/ui/skeleton'
import { RecordRow } from './record-row'

/**
 * The order matters beyond the text: the header's `nth-2` to `nth-5` width classes count
 * positions, and `nth-4:hidden` drops "Talk time" in a narrow container. The cells in `RecordRow`
 * are written out by hand in this same order.
 */
const COLUMNS = ['Time', 'Status', 'Activity', 'Talk time', 'Amount', 'View']

export function BillingHistoryTab() {
  const [page, setPage] = useState(1)
  const { data, isLoading, isFetching, refetch } = useBillingHistory(page, true)
  // An empty list alone doesn't tell why it is empty. The markup below therefore also looks at
  // `data`: present means there are no payments, absent after loading means the request failed.
  const records = data?.records ?? []
  // `key={page}` on the table body makes React build the rows anew for another page, so their
  // entrance animation plays again. Without it, rows could be kept from one page to the next.
  return (
    <div className="@container flex min-h-0 flex-1 flex-col short:flex-none">
      <h2 className="text-lead font-semibold text-ink-strong">Billing history</h2>
      <p className="text-ink-soft">Your payments and their invoices</p>
      <div className="mt-4 min-h-0 scroll-pt-11 overflow-auto rounded-card border border-line">
        <table className="w-full min-w-[460px] table-fixed border-separate border-spacing-0 text-left">
          <thead>
            <tr>
              {COLUMNS.map((name) => (
                <th
                  key={name}
                  className="sticky top-0 z-10 border-b border-line bg-paper px-3.5 py-2.5 text-caption font-medium tracking-wide text-ink-soft uppercase first:w-50 last:w-22 nth-2:w-22 nth-4:w-28 nth-5:w-28 @max-2xl:px-2.5 @max-2xl:first:w-30 @max-2xl:last:w-20 @max-2xl:nth-2:w-19 @max-2xl:nth-4:hidden @max-2xl:nth-5:w-24"
                >
                  {name}
                </th>
              ))}
            </tr>
          </thead>
          <tbody
            key={page}
            aria-busy={isFetching}
            className={`transition-opacity ${data && isFetching ? 'opacity-60' : ''}`}
          >
            {records.map((record, index) => (
              <RecordRow key={record.uid || record.invoice} record={record} index={index} />
            ))}
            {!data && isLoading && <PlaceholderRows />}
          </tbody>
        </table>
        {records.length === 0 &&
          !isLoading &&
          (data ? (
            <NoPayments />
          ) : (
            <FailedNote onRetry={() => void refetch()} isRetrying={isFetching}>
              Your payments couldn't be loaded. Check your connection and try again.
            </FailedNote>
          ))}
      </div>
      {data && <Pages data={data} page={page} onChange={setPage} />}
    </div>
  )
}

const NoPayments = () => (
  <div className="flex flex-col items-center py-14 text-center">
    <span className="grid size-12 place-items-center rounded-card bg-accent-soft/50 text-accent-strong">
      <Clock className="size-5" strokeWidth={1.75} aria-hidden />
    </span>
    <p className="mt-4 font-medium text-ink-strong">No payments yet</p>
    <p className="text-ink-soft">Top-ups and payment history will appear here.</p>
  </div>
)

/**
 * Fills a whole page with rows of the same height as real ones, so the table keeps its size when a
 * full page arrives.
 */
const PlaceholderRows = () =>
  Array.from({ length: RECORDS_PER_PAGE }, (_, row) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: rows without a record have nothing else.
    <tr key={row}>
      {COLUMNS.map((name) => (
        <td
          key={name}
          className="h-14 border-b border-line px-3.5 @max-2xl:px-2.5 @max-2xl:nth-4:hidden [tr:last-child>&]:border-b-0"
        >
          <Skeleton className="h-4 w-3/4 rounded-small" />
        </td>
      ))}
    </tr>
  ))

interface PagesProps {
  data: BillingHistoryPage
  page: number
  onChange(page: number): void
}

/**
 * The range shown is counted from the page that `data` says it holds, while the buttons step from
 * the `page` that was asked for.
 */
function Pages({ data: { records, pagination }, page, onChange }: PagesProps) {
  // With neither neighbour there is a single page and nothing to turn. A missing `pagination` ends
  // here too, so the lines below can read it without a check.
  if (!pagination?.hasNextPage && !pagination?.hasPrevPage) return null
  // Pages count from 1. Page 3 with a limit of 20 starts at (3 - 1) * 20 + 1 = 41, and 7 records
  // on it read "41–47".
  const first = (pagination.page - 1) * pagination.limit + 1
  const shown = records.length > 0 ? `${first}–${first + records.length - 1}` : '0'
  return (
    <nav aria-label="Pages" className="mt-3 flex shrink-0 items-center gap-2">
      <p className="flex-1 text-caption text-ink-soft tabular-nums">Showing {shown}</p>
      <Button
        look="secondary"
        size="small"
        disabled={!pagination.hasPrevPage}
        onClick={() => onChange(Math.max(1, page - 1))}
      >
        ← Previous
      </Button>
      <Button
        look="secondary"
        size="small"
        disabled={!pagination.hasNextPage}
        onClick={() => onChange(page + 1)}
      >
        Next →
      </Button>
    </nav>
  )
}
