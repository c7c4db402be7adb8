import { formatCreditsAsTalkTime } from '../../../../shared/credits/talk-time'
import { ConfirmDialog } from '../../../components/confirm-dialog'
import type { SecondPayment } from './checkout'

interface SecondPaymentDialogProps {
  question: SecondPayment | null
  onClose(): void
  onAgree(question: SecondPayment): void
}

export function SecondPaymentDialog({ question, onClose, onAgree }: SecondPaymentDialogProps) {
  if (!question) return null
  const talkTime = formatCreditsAsTalkTime(question.pack.credits, 'pro')
  return (
    <ConfirmDialog
      open
      onOpenChange={onClose}
      title="Open a new payment page?"
      description={`If you have paid for ${talkTime} of Pro talk time, that payment may still be on its way, and a second one would be charged too. If you left the last page without paying, go ahead.`}
      confirmLabel="Open payment page"
      destructive={false}
      onConfirm={() => onAgree(question)}
    />
  )
}
