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
      title="Open a second payment?"
      description={`Your earlier payment for ${talkTime} of Pro talk time hasn't arrived yet, and may still go through. If you pay again, you may be charged twice.`}
      confirmLabel="Open payment page"
      destructive={false}
      onConfirm={() => onAgree(question)}
    />
  )
}
