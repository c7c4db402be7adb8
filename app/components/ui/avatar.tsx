/*
 * Shows a round picture of somebody, or their initials while there is none or it fails to load.
 */
import { useState } from 'react'

/** "Ada Moss" gives "AM", "ada@example.com" gives "AD". */
export function initialsOf(name: string): string {
  const words = name.trim().split(/\s+/)
  // "Ada B. Moss" takes the first and the last word and gives "AM". A blank name gives an empty
  // text.
  const letters = words.length > 1 ? words[0]![0]! + words.at(-1)![0]! : name.trim().slice(0, 2)
  return letters.toUpperCase()
}

interface AvatarProps {
  name: string
  picture?: string | null
  /** Pixels. */
  size?: number
}

export function Avatar({ name, picture, size = 36 }: AvatarProps) {
  // Keeps the address that failed, not a mere flag, so that a new `picture` is tried again.
  const [broken, setBroken] = useState<string | null>(null)
  return (
    <span
      className="grid shrink-0 place-items-center overflow-hidden rounded-pill bg-accent-soft font-semibold text-accent-strong"
      style={{ width: size, height: size, fontSize: size * 0.38 }}
      aria-hidden
    >
      {picture && picture !== broken ? (
        <img src={picture} alt="" onError={() => setBroken(picture)} className="size-full object-cover" />
      ) : (
        initialsOf(name)
      )}
    </span>
  )
}
