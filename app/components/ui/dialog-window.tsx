import { X } from 'lucide-react'
import { Dialog as Kit } from 'radix-ui'
import { type ComponentProps, type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import { giveKeyboard } from '../keyboard-place'
import { MODAL_DIALOG_SELECTOR } from './modal-dialogs'

/** The colours of the window's background while one dialog darkens it, and while two do. */
const DIMMED_PAPER = ['#AAADAF', '#777D83']

const isInToast = (target: EventTarget | null): boolean =>
  target instanceof Element && target.closest('[data-sonner-toaster]') !== null

const isListOpen = () =>
  document.querySelector('[data-radix-popper-content-wrapper] > [role]:not([role=tooltip])') !== null

/**
 * The element that has the keyboard. It may be in a menu that is closing: then the button that opened the menu stands
 * in for it.
 */
function keyboardPlace(): (Element | null)[] {
  const place = document.activeElement
  const menu = place?.closest('[role=dialog], [role=menu]')
  const opener = menu ? document.querySelector(`[aria-controls="${CSS.escape(menu.id)}"]`) : null
  return [place === document.body ? null : place, opener]
}

/** Whether something in the dialog is marked as unsaved: then a click beside it doesn't close it. */
const holdsUnsaved = (dialog: Element | null): boolean => !!dialog?.querySelector('[data-unsaved=true]')

/** Where the keyboard goes after a dialog that came with a new page: what opened it went with the old one. */
const whatIsInFront = () => [...document.querySelectorAll(`main, ${MODAL_DIALOG_SELECTOR}`)].at(-1)

export interface DialogProps {
  /** Called by Escape, a click outside and the close button. */
  onClose(): void
  title: string
  /** Whether only screen readers get the title, because the content shows its own. */
  hideTitle?: boolean
  description?: ReactNode
  closeButton?: boolean
  /** Whether a click beside the dialog closes it. It never does while something in it is marked by `data-unsaved`. */
  closeOutside?: boolean
  /** Whether something is being saved. No way leads out of the dialog until that is done. */
  busy?: boolean
  onEscapeKeyDown?: ComponentProps<typeof Kit.Content>['onEscapeKeyDown']
  /** Whether the dialog itself takes the focus, and not its first control. */
  focusSelf?: boolean
  className?: string
  children?: ReactNode
}

export function DialogWindow(props: DialogProps) {
  const {
    onClose,
    title,
    hideTitle,
    description,
    closeButton = true,
    closeOutside = true,
    busy,
    onEscapeKeyDown,
    focusSelf,
  } = props
  const [openedFrom] = useState(keyboardPlace)
  const [isUpper] = useState(() => document.querySelector(MODAL_DIALOG_SELECTOR) !== null)
  // A dialog that is open from the start would come to lie below the one that holds it.
  const [isReady, setReady] = useState(false)
  useLayoutEffect(() => setReady(true), [])
  /** Whether a click beside the dialog closes the list that is open above it: then it does nothing else. */
  const closesList = useRef(false)
  const overlay = useRef<HTMLDivElement>(null)
  const content = useRef<HTMLDivElement>(null)
  const staysOpen = () => !closeOutside || busy || holdsUnsaved(content.current)
  if (!isReady) return null
  return (
    <Kit.Root open onOpenChange={(open) => !open && !busy && onClose()}>
      <Kit.Portal>
        {/* The window's edge lies outside the page, and takes this colour, so that it darkens with the page. */}
        <meta name="theme-color" content={DIMMED_PAPER[isUpper ? 1 : 0]} />
        <Kit.Overlay
          ref={overlay}
          onPointerDownCapture={() => {
            closesList.current = isListOpen()
          }}
          // A click that doesn't close the dialog leaves the focus where it is.
          onMouseDown={(event) => staysOpen() && event.preventDefault()}
          onClick={() => {
            // The library does not hear the first click after the one that closed a list.
            if (!closesList.current && !staysOpen()) onClose()
          }}
          className="fixed inset-0 z-50 animate-appear bg-ink-strong/35 [--appear-duration:120ms]"
        />
        <Kit.Content
          ref={content}
          data-modal-dialog=""
          {...(!description && { 'aria-describedby': undefined })}
          onEscapeKeyDown={onEscapeKeyDown}
          onOpenAutoFocus={(event) => {
            if (!focusSelf) return
            event.preventDefault()
            ;(event.currentTarget as HTMLElement).focus()
          }}
          onCloseAutoFocus={(event) => {
            event.preventDefault()
            giveKeyboard(openedFrom.find((element) => element?.isConnected) ?? whatIsInFront())
          }}
          onInteractOutside={(event) => {
            const { target } = event.detail.originalEvent
            if (target === overlay.current || isInToast(target) || staysOpen()) event.preventDefault()
          }}
          className={`fixed inset-0 z-50 m-auto max-h-[calc(100%-48px)] max-w-[calc(100%-48px)] animate-appear rounded-panel bg-card wrap-break-word shadow-2xl shadow-ink-strong/25 outline-none ${props.className ?? 'h-fit w-[440px] overflow-y-auto p-6'}`}
        >
          <Kit.Title className={hideTitle ? 'sr-only' : 'pr-8 text-title font-semibold text-ink-strong'}>
            {title}
          </Kit.Title>
          {description && <Kit.Description className="mt-2 text-ink-soft">{description}</Kit.Description>}
          {props.children}
          {closeButton && !busy && (
            <Kit.Close
              aria-label="Close"
              className="absolute top-4 right-4 grid size-8 place-items-center rounded-full text-ink-soft transition-colors hover:bg-ink/5 hover:text-ink"
            >
              <X className="size-4" aria-hidden />
            </Kit.Close>
          )}
        </Kit.Content>
      </Kit.Portal>
    </Kit.Root>
  )
}
