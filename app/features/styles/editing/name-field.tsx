/*
 * Draws a controlled text field with a live count in its label, such as 12/45. The count takes the
 * value as it stands, outer spaces included, and is hidden from screen readers.
 */
import { TextField } from '../../../components/ui/field'
import { MAX_STYLE_NAME_LENGTH } from './limits'

interface NameFieldProps {
  label: string
  value: string
  onChange(value: string): void
  disabled: boolean
  placeholder?: string
  /**
   * Left out, it keeps no line below the field; `false` means no error now but holds the line's
   * place.
   */
  error?: string | false
}

export const NameField = ({ label, value, onChange, disabled, placeholder, error }: NameFieldProps) => (
  <TextField
    label={
      <span className="flex items-baseline justify-between">
        {label}
        <span className="text-caption font-normal text-ink-soft tabular-nums" aria-hidden>
          {value.length}/{MAX_STYLE_NAME_LENGTH}
        </span>
      </span>
    }
    value={value}
    onChange={({ target }) => onChange(target.value)}
    maxLength={MAX_STYLE_NAME_LENGTH}
    placeholder={placeholder}
    disabled={disabled}
    error={error}
    // An empty line keeps the place of the error, so that nothing moves while somebody types.
    hint={error === undefined ? undefined : '\u00a0'}
  />
)
