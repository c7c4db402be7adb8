import { Undo2 } from 'lucide-react'
import { useEffect, useId, useRef } from 'react'
import { inputLook } from '../../../components/ui/field'
import { IconButton } from '../../../components/ui/icon-button'
import { SkeletonText } from '../../../components/ui/skeleton'
import { Spinner } from '../../../components/ui/spinner'
import { Tooltip } from '../../../components/ui/tooltip'
import { EnhanceSparkleIcon } from './enhance-sparkle-icon'
import { MAX_STYLE_PROMPT_LENGTH } from './limits'

const TOOLTIP_DELAY_MS = 300
const box = 'h-44 py-2.5 font-[Menlo,Consolas,monospace] text-[13px] leading-5'

interface PromptFieldProps {
  value: string
  onChange(value: string): void
  /** Whether the field rests while something is being saved. */
  disabled: boolean
  isInvalid: boolean
  isRefining: boolean
  canRefine: boolean
  onRefine(): void
  /** Goes back to the text before the last refinement; absent while there is none. */
  onRevert?: () => void
  /** What is wrong with the prompt; it stands below the field. */
  error?: string | false
  /** Whether the field takes the keyboard at first, with the caret at the end of the text. */
  autoFocus?: boolean
}

/** How a style writes, in the user's words or refined by the backend. */
export function PromptField(props: PromptFieldProps) {
  const { value, onChange, disabled, isInvalid, isRefining, canRefine, onRefine, onRevert, error } = props
  const id = useId()
  const field = useRef<HTMLTextAreaElement>(null)
  const isAway = disabled || isRefining
  const wasAway = useRef(false)
  useEffect(() => {
    // The button that was pressed to save or refine was disabled meanwhile, and nothing has the keyboard now.
    if (wasAway.current && !isAway && document.activeElement === document.body) field.current?.focus()
    wasAway.current = isAway
  }, [isAway])
  useEffect(() => {
    if (!props.autoFocus) return
    field.current?.focus()
    field.current?.setSelectionRange(MAX_STYLE_PROMPT_LENGTH, MAX_STYLE_PROMPT_LENGTH)
  }, [props.autoFocus])

  const isFull = value.length >= MAX_STYLE_PROMPT_LENGTH
  return (
    <div className="flex flex-col gap-1.5">
      {isRefining ? (
        <div role="status" aria-label="Enhancing prompt" className={`${inputLook} ${box}`}>
          <SkeletonText lines={4} />
        </div>
      ) : (
        <textarea
          dir="auto"
          ref={field}
          id={id}
          value={value}
          onChange={({ target }) => onChange(target.value)}
          maxLength={MAX_STYLE_PROMPT_LENGTH}
          placeholder="Describe how this style refines speech (e.g. Rewrite the text to sound warm, empathetic, and professional while keeping it concise)"
          disabled={disabled}
          aria-invalid={isInvalid}
          className={`resize-none ${inputLook} ${box}`}
        />
      )}
      {/* The buttons stand above the field, but come after it for the keyboard. */}
      <div className="order-first flex items-center gap-1.5">
        <label htmlFor={id} className="mr-auto font-medium text-ink-strong">
          # Prompt
        </label>
        {onRevert && (
          <Tooltip text="Revert Prompt" side="left" delay={TOOLTIP_DELAY_MS}>
            <IconButton
              label="Revert enhanced tone prompt"
              size="small"
              disabled={disabled || isRefining}
              onClick={onRevert}
              className="animate-appear"
            >
              <Undo2 className="size-4" aria-hidden />
            </IconButton>
          </Tooltip>
        )}
        <Tooltip text="Enhance for AI" side="left" delay={TOOLTIP_DELAY_MS}>
          <button
            type="button"
            aria-label="Enhance for AI"
            disabled={disabled || isRefining || !canRefine}
            onClick={onRefine}
            className="relative inline-flex h-7 items-center rounded-pill bg-accent-soft/60 px-3 text-caption font-medium text-accent-strong transition-colors hover:bg-accent-soft disabled:opacity-60"
          >
            <span className={`flex items-center gap-1.5 ${isRefining ? 'invisible' : ''}`}>
              Enhance Prompt
              <EnhanceSparkleIcon />
            </span>
            {isRefining && (
              <span className="absolute inset-0 flex items-center justify-center gap-1.5">
                <Spinner className="size-3.5" />
                Thinking...
              </span>
            )}
          </button>
        </Tooltip>
      </div>
      {!isRefining && error && (
        <p role="alert" className="text-caption text-danger">
          {error}
        </p>
      )}
      {!isRefining && isFull && (
        <p className="text-caption text-ink-soft">
          Prompt limit of {MAX_STYLE_PROMPT_LENGTH} characters reached.
        </p>
      )}
    </div>
  )
}
