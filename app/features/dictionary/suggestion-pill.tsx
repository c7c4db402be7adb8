interface Suggestion {
  from: string
  to: string
  label?: string
}

export const SUGGESTION_PILLS: Suggestion[] = [
  { from: 'helo', to: 'hello' },
  { from: 'wembrik', to: 'Wembrix', label: 'wembrik, Wembrexx, Wembrit → Wembrix' },
]

interface SuggestionPillProps {
  suggestion: Suggestion
  onApply(suggestion: Suggestion): void
}

export const SuggestionPill = ({ suggestion, onApply }: SuggestionPillProps) => (
  <button
    type="button"
    onClick={() => onApply(suggestion)}
    className="rounded-pill border border-line-strong px-3 py-1.5 text-caption font-medium text-ink-soft transition-colors hover:border-ink-faint hover:text-ink"
  >
    {suggestion.label ?? `${suggestion.from} → ${suggestion.to}`}
  </button>
)
