import type { ReactNode } from 'react'

export interface SelectItem {
  value: string
  label: string
  /** A flag, a picture or an icon before the label. */
  icon?: ReactNode
  hint?: string
  /** Something that always stands at the item's end, in place of the tick of the chosen one. */
  mark?: ReactNode
  disabled?: boolean
}
