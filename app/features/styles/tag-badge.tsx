/*
 * Pins a tag's label to the top right corner of its nearest positioned ancestor, truncating long
 * text.
 */
import type { TagBadge as Badge } from './tags'

export const TagBadge = ({ label, style }: Badge) => (
  <span
    className="absolute top-0 right-0 max-w-1/2 truncate rounded-tr-[15px] rounded-bl-control px-2.5 py-1 text-[11px] leading-4 font-medium"
    style={style}
  >
    {label}
  </span>
)
