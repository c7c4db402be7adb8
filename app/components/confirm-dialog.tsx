/*
 * Asks a question in a dialog that is open for as long as its owner says: both buttons report
 * false through onOpenChange, and only the confirming one goes on to onConfirm.
 */
import type { ReactNode } from 'react'
import { Button } from './ui/button'
import { Dialog } from './ui/dialog'

interface ConfirmDialogProps {
  open: boolean
  onOpenChange(open: false): void
  title: string
  description?: string
  confirmLabel?: string
  destructive?: boolean
  showCancel?: boolean
  children?: ReactNode
  onConfirm(): void
}

export function ConfirmDialog(props: ConfirmDialogProps) {
  const { open, onOpenChange, title, description, children, onConfirm } = props
  const { confirmLabel = 'Delete', destructive = true, showCancel = true } = props
  if (!open) return null
  const close = () => onOpenChange(false)
  return (
    <Dialog title={title} description={description} onClose={close}>
      {children}
      <footer className="mt-6 flex justify-end gap-2">
        {showCancel && (
          <Button look="secondary" onClick={close}>
            Cancel
          </Button>
        )}
        <Button
          look={destructive ? 'destructive' : 'primary'}
          onClick={() => {
            // The owner hears of the closing first, so an onConfirm that opens something through
            // the same state is not undone by a close that follows it.
            close()
            onConfirm()
          }}
        >
          {confirmLabel}
        </Button>
      </footer>
    </Dialog>
  )
}
