import { useCallback, useId, useRef, useState } from 'react'
import type { HistoryRecord } from '../../../main/ipc/schemas'
import { Checkbox } from '../../components/ui/checkbox'
import { useLoadingAhead } from '../loading-ahead'
import { formatRelativeTime } from '../time'
import { previewText } from './preview'

/** How many more takes are drawn when the end of the list is near. */
const PART = 100

interface SelectionProps {
  records: HistoryRecord[]
  left: ReadonlySet<string>
  onChange(left: ReadonlySet<string>): void
  disabled: boolean
}

/** The takes that could be uploaded, each with a check mark. */
export function Selection({ records, left, onChange, disabled }: SelectionProps) {
  const id = useId()
  const [shown, setShown] = useState(PART)
  const area = useRef<HTMLDivElement>(null)
  const loadMore = useCallback(() => setShown((count) => count + PART), [])
  const end = useLoadingAhead({ area, hasMore: shown < records.length, count: shown, loadMore })
  const leftCount = records.filter(({ uid }) => left.has(uid)).length

  function toggle(uid: string, isChosen: boolean): void {
    const next = new Set(left)
    if (isChosen) next.delete(uid)
    else next.add(uid)
    onChange(next)
  }

  return (
    <>
      <label htmlFor={id} className="mt-5 flex items-center gap-3 px-3 font-medium text-ink-strong">
        <Checkbox
          id={id}
          checked={leftCount === 0 || (leftCount < records.length && 'mixed')}
          onChange={() => onChange(new Set(leftCount > 0 ? [] : records.map(({ uid }) => uid)))}
          disabled={disabled}
        />
        Select all ({records.length} not synced)
      </label>
      <div
        ref={area}
        className="mt-3 max-h-[min(320px,40vh)] overflow-y-auto rounded-card border border-line py-1"
      >
        {records.slice(0, shown).map((record) => (
          <label
            key={record.uid}
            htmlFor={`${id}-${record.uid}`}
            className="flex items-start gap-3 px-3 py-2 hover:bg-paper"
          >
            <Checkbox
              id={`${id}-${record.uid}`}
              label={`Sync ${record.appName}`}
              checked={!left.has(record.uid)}
              onChange={(isChosen) => toggle(record.uid, isChosen)}
              disabled={disabled}
            />
            <span className="min-w-0">
              <span className="block truncate text-ink-strong">{previewText(record)}</span>
              <span className="block truncate text-caption text-ink-soft">
                {record.appName} · {formatRelativeTime(record.createdAt)}
              </span>
            </span>
          </label>
        ))}
        {shown < records.length && <div ref={end} className="h-px" />}
      </div>
    </>
  )
}
