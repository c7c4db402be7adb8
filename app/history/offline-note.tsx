import { ConfirmDialog } from '../components/confirm-dialog'
import { OFFLINE_REPROCESS_MESSAGE } from './reprocess'

/** A style could not be applied for want of a connection. */
export const OfflineNote = ({ open, onClose }: { open: boolean; onClose(): void }) => (
  <ConfirmDialog
    open={open}
    onOpenChange={onClose}
    title="No Internet"
    description={OFFLINE_REPROCESS_MESSAGE}
    confirmLabel="OK"
    destructive={false}
    showCancel={false}
    onConfirm={() => {}}
  />
)
