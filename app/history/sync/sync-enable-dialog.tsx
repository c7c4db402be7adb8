import { useQuery } from '@tanstack/react-query'
import { type ReactNode, useState } from 'react'
import type { ApiFetch } from '../../../shared/backend/request'
import { getUnsyncedHistoryForUser } from '../../api/takes/client'
import { Button } from '../../components/ui/button'
import { Dialog } from '../../components/ui/dialog'
import { Spinner } from '../../components/ui/spinner'
import { Selection } from './selection'
import { historyToTranscriptionBulkItem, uploadHistory } from './upload'

interface SyncDialogProps {
  onOpenChange(open: boolean): void
  userBackendUid: string | null | undefined
  apiFetch: ApiFetch
  /** Has the account keep the history from now on. */
  onEnableCloudHistory(): Promise<{ ok: boolean; message?: string }>
}

/**
 * Has the account keep the history, and first offers to upload what only this device has. There is no other way to
 * turn this on.
 */
export function HistorySyncEnableDialog({ open, ...props }: SyncDialogProps & { open: boolean }) {
  return open ? <SyncDialog {...props} /> : null
}

const NOT_TURNED_ON = "Couldn't turn on history sync. Please try again."

type Screen = 'loading' | 'failed' | 'simple' | 'choose' | 'select'

const headings: Record<Screen, { title: string; description: string }> = {
  loading: {
    title: 'Save transcription history?',
    description: 'Checking this device for entries that are not in your account yet…',
  },
  failed: {
    title: 'Save transcription history?',
    description: "The entries on this device couldn't be read. Nothing is lost: please try again.",
  },
  simple: {
    title: 'Cloud history',
    description:
      'From now on, your transcription history will be saved to your account and synced across your devices. (You can turn this off anytime.)',
  },
  choose: {
    title: 'Save transcription history?',
    description:
      'New transcriptions can be saved to your account so they sync across devices. (You can turn this off anytime.)',
  },
  select: {
    title: 'Upload existing history',
    description:
      'Choose which past entries to upload. Only checked items are sent to your account. (You can turn cloud history off anytime.)',
  },
}

function SyncDialog({ onOpenChange, userBackendUid, apiFetch, onEnableCloudHistory }: SyncDialogProps) {
  const userUid = userBackendUid?.trim() ?? ''
  const { data, isError, isFetching, refetch } = useQuery({
    queryKey: ['unsynced-history', userUid],
    queryFn: async () =>
      userUid ? (await getUnsyncedHistoryForUser(userUid)).filter(historyToTranscriptionBulkItem) : [],
    gcTime: 0,
    staleTime: 0,
    retry: false,
  })
  const records = data ?? []
  /** The uids of the takes that are to stay on this device only. All others are uploaded. */
  const [left, setLeft] = useState<ReadonlySet<string>>(new Set())
  const [isSelecting, setSelecting] = useState(false)
  const [isSubmitting, setSubmitting] = useState(false)
  const [error, setError] = useState<string | null>(null)
  const chosen = records.filter(({ uid }) => !left.has(uid))

  const screen: Screen = data
    ? records.length === 0
      ? 'simple'
      : isSelecting
        ? 'select'
        : 'choose'
    : isError && !isFetching
      ? 'failed'
      : 'loading'

  function show(selecting: boolean): void {
    setError(null)
    setSelecting(selecting)
  }

  /** Does some work, and closes the dialog unless that tells what went wrong. */
  async function submit(work: () => Promise<string | null>): Promise<void> {
    setError(null)
    setSubmitting(true)
    const problem = await work().catch(() => NOT_TURNED_ON)
    if (problem) setError(problem)
    else onOpenChange(false)
    setSubmitting(false)
  }

  async function enableCloudOnly(): Promise<string | null> {
    const { ok, message } = await onEnableCloudHistory()
    return ok ? null : message?.trim() || NOT_TURNED_ON
  }

  async function syncSelectedAndTurnOn(): Promise<string | null> {
    const problem = (await uploadHistory(chosen, { apiFetch, userUid })) ?? (await enableCloudOnly())
    // The list is read again, so that what has arrived is not sent a second time.
    if (problem) await refetch()
    return problem
  }

  const primary = {
    loading: null,
    failed: { label: 'Try again', run: () => void refetch() },
    simple: { label: 'Turn on cloud history', run: () => void submit(enableCloudOnly) },
    choose: null,
    select: { label: 'Sync selected & turn on', run: () => void submit(syncSelectedAndTurnOn) },
  }[screen]

  return (
    <Dialog
      {...headings[screen]}
      onClose={() => onOpenChange(false)}
      busy={isSubmitting}
      className="flex h-fit w-[520px] flex-col p-6"
    >
      {screen === 'loading' && (
        <p role="status" className="mt-6 flex items-center gap-2.5 text-ink-soft">
          <Spinner />
          Loading local history…
        </p>
      )}
      {screen === 'choose' && (
        <div className="mt-5 grid gap-2">
          <p className="text-caption font-medium text-ink-soft">Choose an option</p>
          <Option
            title="Sync existing history"
            badge="Recommended"
            disabled={isSubmitting}
            onClick={() => {
              setLeft(new Set())
              show(true)
            }}
          >
            {records.length === 1
              ? 'Sync your only local entry, then turn on cloud history.'
              : `Pick which of your ${records.length} local entries to sync, then turn on cloud history.`}
          </Option>
          <Option
            title="Turn on for new items only"
            disabled={isSubmitting}
            onClick={() => void submit(enableCloudOnly)}
          >
            Enable cloud history for future transcriptions. Existing local-only entries stay on this device.
          </Option>
        </div>
      )}
      {screen === 'select' && (
        <Selection records={records} left={left} onChange={setLeft} disabled={isSubmitting} />
      )}
      {error && (
        <p role="alert" className="mt-4 text-danger wrap-anywhere">
          {error}
        </p>
      )}
      <footer className="mt-6 flex justify-end gap-2">
        {screen === 'select' && (
          <Button look="ghost" className="mr-auto" disabled={isSubmitting} onClick={() => show(false)}>
            Back
          </Button>
        )}
        <Button look="secondary" disabled={isSubmitting} onClick={() => onOpenChange(false)}>
          Cancel
        </Button>
        {primary && (
          <Button
            disabled={isSubmitting || (screen === 'select' && chosen.length === 0)}
            onClick={primary.run}
          >
            {isSubmitting && <Spinner />}
            {isSubmitting ? 'Working…' : primary.label}
          </Button>
        )}
      </footer>
    </Dialog>
  )
}

interface OptionProps {
  title: string
  badge?: string
  disabled: boolean
  onClick(): void
  children: ReactNode
}

const Option = ({ title, badge, disabled, onClick, children }: OptionProps) => (
  <button
    type="button"
    disabled={disabled}
    onClick={onClick}
    className="rounded-card border border-line-strong p-4 text-left transition-colors hover:border-accent-strong hover:bg-accent-soft/20 disabled:opacity-50"
  >
    <span className="flex items-center gap-2 font-medium text-ink-strong">
      {title}
      {badge && (
        <span className="rounded-pill bg-accent-soft px-2 py-0.5 text-caption text-accent-strong">
          {badge}
        </span>
      )}
    </span>
    <span className="mt-1 block text-ink-soft">{children}</span>
  </button>
)
