import { BookOpen, Check, Info, type LucideIcon, TriangleAlert, X } from 'lucide-react'
import type { ReactElement, ReactNode } from 'react'
import { createRoot } from 'react-dom/client'
import { type ExternalToast, Toaster, toast } from 'sonner'

export interface ToastOptions {
  position?: ExternalToast['position']
  /** How long the toast stays, in milliseconds. */
  duration?: number
  /** What the toast is about. The next one about the same takes its place. */
  id?: string
}

export interface ActionToastOptions extends ToastOptions {
  actionLabel: string
  onAction(): void
  onDismiss?(): void
}

interface CardProps {
  icon: ReactNode
  message: string
  onClose(): void
  action?: { label: string; run(): void }
}

function ToastCard({ icon, message, onClose, action }: CardProps) {
  return (
    <div
      className="relative flex max-w-[90vw] items-center gap-3 rounded-card bg-ink px-4 py-3 pr-9 text-white shadow-xl"
      style={{ width: action ? 420 : WIDTH }}
    >
      {icon}
      <p className="min-w-0 flex-1 break-words">{message}</p>
      {action && (
        <button
          type="button"
          onClick={action.run}
          className="shrink-0 rounded-full bg-white px-3 py-1.5 text-caption font-medium text-ink hover:bg-paper"
        >
          {action.label}
        </button>
      )}
      <button
        type="button"
        aria-label="Dismiss"
        onClick={onClose}
        className="absolute top-1.5 right-1.5 grid size-6 place-items-center rounded-full text-white/70 hover:bg-white/15 hover:text-white"
      >
        <X className="size-3.5" aria-hidden />
      </button>
    </div>
  )
}

function Circle({ icon: Icon, color }: { icon: LucideIcon; color: string }) {
  return (
    <span className="grid size-7 shrink-0 place-items-center rounded-full" style={{ background: color }}>
      <Icon className="size-4 text-white" aria-hidden />
    </span>
  )
}

/** The width of a toast, in pixels. */
const WIDTH = 360
/** How far the toasts stay above the lower edge, so that they cover no offline strip. */
const BOTTOM = 48
/** The height at the bottom that a toast may cover, together with what is about to move below it. */
const BOTTOM_AREA = 150
/** The distance between the points that are looked at, which is smaller than any control. */
const STEP = 20

const PRIMARY = 'var(--color-accent-strong)'

/** Whether a toast at the bottom would lie on what people may want to press next. */
function isBottomInUse(): boolean {
  const left = (innerWidth - WIDTH) / 2
  for (let x = left; x <= left + WIDTH; x += STEP) {
    for (let y = innerHeight - BOTTOM_AREA; y < innerHeight; y += STEP) {
      const there = document.elementFromPoint(x, y)
      if (there?.closest('button, a, input, textarea') && !there.closest('[data-sonner-toaster]')) return true
    }
  }
  return false
}

/** In the middle, cards of any width stand one above the other around it; at the top, beside the top bar's buttons. */
const middles: Partial<Record<NonNullable<ToastOptions['position']>, string>> = {
  'bottom-center': 'left-1/2! -translate-x-1/2',
  'top-center': 'left-[calc(50%-60px)]! -translate-x-1/2',
}

/** A success is told in passing, and gives way to whatever is said next. */
let success: ExternalToast['id']

function show(draw: (id: string | number) => ReactElement, options: ExternalToast, isSuccess = false): void {
  // A dialog may be about to close, so the toast waits a moment.
  setTimeout(() => {
    if (success && success !== options.id) toast.dismiss(success)
    success = isSuccess ? options.id : undefined
    const position = options.position ?? (isBottomInUse() ? 'top-center' : 'bottom-center')
    toast.custom(draw, { ...options, position, className: middles[position] })
  }, 30)
}

/**
 * Shows a toast. The same message takes the place of its first toast: it may come from a request and from who asked
 * for it.
 */
function showAppToast(message: string, icon: ReactNode, options?: ToastOptions, isSuccess?: boolean): void {
  const draw = (id: string | number) => (
    <ToastCard icon={icon} message={message} onClose={() => toast.dismiss(id)} />
  )
  show(draw, { id: message, duration: 4000, ...options }, isSuccess)
}

export const showSuccessToast = (message: string, options?: ToastOptions): void =>
  showAppToast(message, <Circle icon={Check} color="#3BA55C" />, options, true)

export const showInfoToast = (message: string, options?: ToastOptions): void =>
  showAppToast(message, <Circle icon={Info} color={PRIMARY} />, options)

export const showErrorToast = (message: string, options?: ToastOptions): void =>
  showAppToast(message, <Circle icon={TriangleAlert} color="#E5484D" />, options)

export function showActionToast(message: string, options: ActionToastOptions): void {
  const { actionLabel, onAction, onDismiss } = options
  show(
    (id) => (
      <ToastCard
        icon={<Circle icon={BookOpen} color={PRIMARY} />}
        message={message}
        action={{
          label: actionLabel,
          run: () => {
            toast.dismiss(id)
            onAction()
          },
        }}
        onClose={() => {
          onDismiss?.()
          toast.dismiss(id)
        }}
      />
    ),
    { duration: options.duration ?? 12_000, position: options.position },
  )
}

createRoot(document.body.appendChild(document.createElement('div'))).render(
  // Toasts can be clicked even while a dialog holds back the rest of the page.
  <Toaster
    expand
    position="bottom-center"
    offset={{ bottom: BOTTOM }}
    style={{ fontFamily: 'inherit', pointerEvents: 'auto' }}
  />,
)
