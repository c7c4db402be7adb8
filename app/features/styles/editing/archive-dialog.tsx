/*
 * Moves a default style to the templates once the user confirms, and reports the outcome in a
 * toast.
 */
import type { ToneWithApps } from '../../../../shared/tones/catalogue'
import { toUserMessage } from '../../../api/errors'
import { ConfirmDialog } from '../../../components/confirm-dialog'
import { showErrorToast, showSuccessToast } from '../../../components/ui/toasts'
import { useToneWrites } from './use-tone-writes'

/** Asks before a default style is put away. Nobody can delete those. */
export function ArchiveDialog({ tone, onClose }: { tone: ToneWithApps; onClose(): void }) {
  const { archive } = useToneWrites()
  // The dialog is open for as long as it is mounted, so a change of its open state can be passed
  // straight to onClose. Success and failure are both handled in the one then call, which keeps a
  // failed write from becoming an unhandled rejection.
  return (
    <ConfirmDialog
      open
      onOpenChange={onClose}
      title={`Move "${tone.label}" to Templates?`}
      description="This hides the style from your library, and it will no longer appear while dictating. You can restore it anytime from the Templates tab."
      confirmLabel="Move to Templates"
      destructive={false}
      showCancel={false}
      onConfirm={() =>
        void archive(tone).then(
          () => showSuccessToast('Style moved to Templates. You can restore it there.'),
          (error) =>
            showErrorToast(toUserMessage(error, "Couldn't move this style to Templates. Please try again.")),
        )
      }
    />
  )
}
