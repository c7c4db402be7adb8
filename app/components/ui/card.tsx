/*
 * Draws a bordered section; a given `className` replaces its default padding.
 */
import type { ComponentProps } from 'react'

export const Card = ({ className = 'p-5', ...rest }: ComponentProps<'section'>) => (
  <section className={`rounded-card border border-line bg-card ${className}`} {...rest} />
)
