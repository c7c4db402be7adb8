interface SwitchProps {
  checked: boolean
  /**
   * Called with the state that the user wants. The switch never flips by itself: its owner decides what becomes of a
   * click.
   */
  onChange(wanted: boolean): void
  /** Whether the last change is being saved. The switch can't be pressed then, but keeps the keyboard. */
  loading?: boolean
  disabled?: boolean
  id?: string
  label?: string
  labelledBy?: string
}

export function Switch({ checked, onChange, loading, disabled, id, label, labelledBy }: SwitchProps) {
  return (
    <button
      type="button"
      role="switch"
      id={id}
      aria-checked={checked}
      aria-label={label}
      aria-labelledby={labelledBy}
      aria-busy={loading}
      aria-disabled={loading}
      disabled={disabled}
      onClick={() => loading || onChange(!checked)}
      className={`relative h-6 w-10 shrink-0 rounded-pill transition-colors duration-200 disabled:opacity-50 aria-disabled:opacity-50 ${
        checked ? 'bg-ink' : 'bg-edge'
      }`}
    >
      <span
        className={`absolute top-0.5 left-0.5 size-5 rounded-pill bg-white shadow-sm shadow-ink/30 transition-transform duration-200 ${
          checked ? 'translate-x-4' : ''
        }`}
      />
    </button>
  )
}
