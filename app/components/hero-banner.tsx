import type { ReactNode } from 'react'
import { MovingPicture } from './moving-picture'

interface HeroBannerProps {
  children: ReactNode
  imageSrc?: string
  imageAlt?: string
  /** The classes that place the picture. It is left out where the window has no room for it. */
  imageClassName?: string
  className?: string
}

export function HeroBanner({
  children,
  imageSrc,
  imageAlt,
  imageClassName = 'right-0 bottom-0 h-full',
  className = '',
}: HeroBannerProps) {
  return (
    <section className={`relative overflow-hidden rounded-panel ${className}`}>
      {children}
      {imageSrc && (
        <MovingPicture
          src={imageSrc}
          alt={imageAlt}
          className={`pointer-events-none absolute object-contain max-lg:hidden ${imageClassName}`}
        />
      )}
    </section>
  )
}
