/*
 * Small inline drawings for the lessons: program logos, the button beside a selection, and a star.
 * Logos and star are drawn in currentColor, so a text class in className colours them, and they
 * are hidden from screen readers. SelectionTriggerPicture brings its own size, colours and label
 * instead, because it stands for a word within a sentence.
 */
import { colors } from '../../../../shared/design/tokens'

// The marks of the sample programs, drawn as plainly as they are known.

interface LogoProps {
  /**
   * Has to give the size as well as the colour, since the drawings have a viewBox but no width or
   * height.
   */
  className?: string
}

/**
 * The path inherits fill="none" from the svg; without it the open line would be filled in as a
 * solid shape.
 */
export const MailLogo = ({ className }: LogoProps) => (
  <svg viewBox="0 0 16 16" className={className} fill="none" stroke="currentColor" aria-hidden>
    <path d="M2 13V3.8l6 4.7 6-4.7V13" strokeWidth="2.4" strokeLinecap="round" strokeLinejoin="round" />
  </svg>
)

export const ChatLogo = ({ className }: LogoProps) => (
  <svg viewBox="0 0 16 16" className={className} fill="none" stroke="currentColor" aria-hidden>
    <path d="M6 2 5 14M11 2l-1 12M2.5 5.5h11M2.5 10.5h11" strokeWidth="2" strokeLinecap="round" />
  </svg>
)

export const NotesLogo = ({ className }: LogoProps) => (
  <svg viewBox="0 0 16 16" className={className} fill="none" stroke="currentColor" aria-hidden>
    <rect x="1.7" y="1.7" width="12.6" height="12.6" rx="2" strokeWidth="1.4" />
    <path d="M5.5 11.2V4.8l5 6.4V4.8" strokeWidth="1.6" strokeLinejoin="round" />
  </svg>
)

/** What the widget offers beside a selected text. */
export const SelectionTriggerPicture = () => (
  <svg viewBox="0 0 8 12" className="mx-0.5 inline-block h-5 align-middle" aria-label="the small button">
    <rect width="8" height="12" rx="4" fill="#2B2B2B" />
    <path d="M4 3.4 4.7 5.3 6.6 6 4.7 6.7 4 8.6 3.3 6.7 1.4 6 3.3 5.3Z" fill={colors.pro} />
  </svg>
)

/** The star that stands beside whatever rewrites a text. */
export const PolishStar = ({ className }: LogoProps) => (
  <svg viewBox="0 0 11 11" className={className} fill="currentColor" aria-hidden>
    <path d="M4.3 2.6 5.5 5.6 8.5 6.8 5.5 8 4.3 11 3.1 8 .1 6.8 3.1 5.6ZM8.8 0 9.3 1.4 10.8 2 9.3 2.6 8.8 4 8.2 2.6 6.8 2 8.2 1.4Z" />
  </svg>
)
