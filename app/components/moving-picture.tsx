import { useEffect, useState } from 'react'
import { prefersStillness } from './stillness'

interface MovingPictureProps {
  src: string
  /** What the picture shows, in words; empty for an ornament. */
  alt?: string
  className?: string
}

/** By then every picture has played, and shows its first frame again. */
const PLAYED_AFTER_MS = 30_000

/**
 * A picture that moves and then rests. What rests is a picture of its own, its first frame: the web engine keeps all
 * frames of one that moves, 15 to 30 MB. People who have asked the system for less motion see no other.
 */
export function MovingPicture({ src, alt = '', className }: MovingPictureProps) {
  const [played, setPlayed] = useState<string | null>(null)
  useEffect(() => {
    const end = setTimeout(setPlayed, PLAYED_AFTER_MS, src)
    return () => clearTimeout(end)
  }, [src])
  const rests = prefersStillness() || played === src
  return (
    <img
      ref={letGoAtTheEnd}
      src={rests ? src.replace(/gif$/, 'png') : src}
      alt={alt}
      aria-hidden={alt === ''}
      className={className}
    />
  )
}

/** An element that was taken off the page lives on for a while, and would keep its frames. */
const letGoAtTheEnd = (element: HTMLImageElement) => () => element.removeAttribute('src')
