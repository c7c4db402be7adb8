const looks = {
  pressed: 'scale-97 border-accent-strong bg-accent text-ink-strong shadow-none',
  confirmed: 'border-accent-strong bg-accent text-ink-strong shadow-[0_3px_0_var(--color-accent-strong)]',
  marked: 'border-ink/50 bg-card text-ink-strong shadow-[0_4px_0_var(--color-ink)]',
  idle: 'border-line-strong bg-card text-ink-soft shadow-[0_3px_0_var(--color-line-strong)]',
}
const places = {
  center: 'items-center justify-center text-title font-bold',
  'top-right': 'items-start justify-end font-medium',
  'bottom-left': 'items-end justify-start font-medium',
}

interface DrawnKeyProps {
  label: string
  look: keyof typeof looks
  /** Where on the key its label is printed. */
  place: keyof typeof places
  /** The key's share of the width of its row. */
  weight?: number
  /** The name of the key that stands for this one on the user's keyboard. */
  standIn?: string
  className?: string
}

/** A key as it lies on a keyboard. */
export function DrawnKey({ label, look, place, weight, standIn, className = '' }: DrawnKeyProps) {
  return (
    <kbd
      style={{ flexGrow: weight, flexBasis: weight && 0 }}
      className={`relative flex rounded-control border p-2.5 font-sans leading-none transition duration-150 ${looks[look]} ${places[place]} ${className}`}
    >
      {label}
      {standIn && (
        <span className="absolute bottom-2 left-2.5 max-w-[80%] truncate text-caption font-normal">
          {standIn}
        </span>
      )}
    </kbd>
  )
}
