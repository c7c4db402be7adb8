/*
 * Draws one payment as a table row. The status, trimmed and in lower case, picks the colours of
 * the pill and also decides whether the talk time is shown at all. The talk time stands in its own
 * column in a wide container and under the amount in a narrow one, with opposite container classes
 * hiding one of the two. A row without a `uid` gets a dash in place of the button, as there is no
 * invoice to open.
 */
import { formatCreditsAsTalkTime } from '../../../../shared/credits/talk-time'
import type { BillingRecord } from '../../../api/billing/payments'
import { Button } from '../../../components/ui/button'
import { formatBillingPlanLabel } from '../labels'
import { openBillingRecord } from './open-record'
import { formatWhen } from './when'

const ROW_DELAY_MS = 35
/**
 * Rows from index 8 on share the longest delay, 8 * 35 = 280 ms, so a long page doesn't keep its
 * last rows waiting. Index 3 waits 105 ms.
 */
const LAST_DELAYED_ROW = 8

/**
 * Keys must be in lower case to be found. Adding a status here also takes the talk time away from
 * its rows.
 */
const statusLooks: Record<string, string> = {
  failed: 'bg-danger-soft text-ink',
  pending: 'bg-pro-soft text-[#8a6a10]',
}
const SETTLED_LOOK = 'bg-success/12 text-success'

export function RecordRow({ record, index }: { record: BillingRecord; index: number }) {
  const { uid, invoice, status, amount, currency, createdAt, planCode, credits } = record
  const activity = formatBillingPlanLabel(planCode)
  // Undefined for a status outside the table, an empty one included, and the row then takes
  // `SETTLED_LOOK`.
  const look = statusLooks[status.trim().toLowerCase()]
  // A payment that failed, or is still under way, has added nothing.
  const talkTime = !look && credits > 0 && `+${formatCreditsAsTalkTime(credits, 'pro')}`
  return (
    <tr
      className="animate-appear [--appear-duration:220ms] *:h-14 *:border-b *:border-line *:px-3.5 last:*:border-b-0 @max-2xl:*:px-2.5 @max-2xl:*:py-2"
      style={{ animationDelay: `${Math.min(index, LAST_DELAYED_ROW) * ROW_DELAY_MS}ms` }}
    >
      <td className="text-ink-soft">{formatWhen(createdAt, Date.now())}</td>
      <td>
        <span className={`rounded-pill px-2.5 py-1 text-caption font-medium ${look ?? SETTLED_LOOK}`}>
          {status || 'Paid'}
        </span>
      </td>
      <td>
        <p className="font-medium text-ink-strong">{activity}</p>
        {invoice && <p className="text-caption text-ink-soft">Invoice {invoice}</p>}
      </td>
      <td className="font-medium text-success @max-2xl:hidden">{talkTime}</td>
      <td className="tabular-nums">
        {currency} {amount.toFixed(2)}
        {/* In a narrow window the talk time has no column of its own. */}
        <p className="font-medium text-success @2xl:hidden">{talkTime}</p>
      </td>
      <td>
        {uid ? (
          <Button
            look="secondary"
            size="small"
            aria-label={`View ${activity}, ${invoice}`}
            onClick={() => void openBillingRecord(uid)}
          >
            View
          </Button>
        ) : (
          '-'
        )}
      </td>
    </tr>
  )
}
