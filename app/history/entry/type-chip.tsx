/*
 * Marks a take with an icon for its kind, whose name is given to assistive programs as the label.
 * The kind is derived from type and sourceType on each render, and only the active entry shows its
 * colour.
 */
import { AudioLines, type LucideIcon, Mic, Sparkles } from 'lucide-react'
import type { SpeechHistoryItem } from '../item'

interface TypeChipMeta {
  label: string
  Icon: LucideIcon
  className: string
}

/**
 * The order of the checks matters: a voice command on selected text is a Command, not a Polish.
 * Whatever matches neither check counts as Dictate.
 */
function typeChipMeta({ type, sourceType }: Pick<SpeechHistoryItem, 'type' | 'sourceType'>): TypeChipMeta {
  if (type === 'voice_command') return { label: 'Command', Icon: Mic, className: 'bg-[#F0D9CC]' }
  if (type === 'polish' || sourceType === 'selected_text') {
    return { label: 'Polish', Icon: Sparkles, className: 'bg-basic-soft' }
  }
  return { label: 'Dictate', Icon: AudioLines, className: 'bg-accent text-[#3F5A78]' }
}

/** Tells what kind of take it was. The sign has a colour when the entry is the active one. */
export function TypeChip({ item, active }: { item: SpeechHistoryItem; active: boolean }) {
  const { label, Icon, className } = typeChipMeta(item)
  return (
    <span
      role="img"
      aria-label={label}
      className={`label-tip grid size-6 shrink-0 place-items-center rounded-full transition-colors ${active ? className : 'bg-ink/5 text-ink-soft'}`}
    >
      <Icon className="size-3.5" aria-hidden />
    </span>
  )
}
