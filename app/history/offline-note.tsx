import { Button } from '../components/ui/button'
import { Dialog } from '../components/ui/dialog'
import { OFFLINE_REPROCESS_MESSAGE } from './reprocess'

/** Says that a style could not be applied, because there is no connection. */
export function OfflineNote({ open, onClose }: { open: boolean; onClose(): void }) {
  if (!open) return null
  return (
    <Dialog
      title="No Internet"
      description={<span className="sr-only">Offline retry dialog</span>}
      onClose={onClose}
    >
      <p className="text-ink-soft">{OFFLINE_REPROCESS_MESSAGE}</p>
      <footer className="mt-6 flex justify-end">
        <Button onClick={onClose}>OK</Button>
      </footer>
    </Dialog>
  )
}
