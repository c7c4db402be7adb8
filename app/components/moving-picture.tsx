import { useEffect, useRef } from 'react'
import { prefersStillness } from './stillness'

interface MovingPictureProps {
  src: string
  /** What the picture shows, in words; empty for an ornament. */
  alt?: string
  className?: string
}

/** A moving picture. For people who have asked the system for less motion it stands still at its first frame. */
export function MovingPicture({ src, alt = '', className }: MovingPictureProps) {
  if (prefersStillness()) return <FirstFrame src={src} alt={alt} className={className} />
  return <img src={src} alt={alt} aria-hidden={alt === ''} className={className} />
}

function FirstFrame({ src, alt, className }: MovingPictureProps) {
  const canvas = useRef<HTMLCanvasElement>(null)
  useEffect(() => {
    const picture = new Image()
    picture.onload = () => {
      if (!canvas.current) return
      canvas.current.width = picture.naturalWidth
      canvas.current.height = picture.naturalHeight
      canvas.current.getContext('2d')?.drawImage(picture, 0, 0)
    }
    picture.src = src
  }, [src])
  return <canvas ref={canvas} role="img" aria-label={alt} aria-hidden={alt === ''} className={className} />
}
