import type { ComponentProps } from 'react'

interface DrawingProps extends ComponentProps<'svg'> {
  title?: string
  titleId?: string
}

function Drawing({ title, titleId, children, ...rest }: DrawingProps) {
  return (
    // biome-ignore lint/a11y/noSvgWithoutTitle: without a title it is an ornament and hidden
    <svg
      fill="none"
      {...(title ? { role: 'img', 'aria-labelledby': titleId } : { 'aria-hidden': true })}
      {...rest}
    >
      {title && <title id={titleId}>{title}</title>}
      {children}
    </svg>
  )
}

export function WalletIcon(props: DrawingProps) {
  return (
    <Drawing width="1em" height="1em" viewBox="0 0 24 24" {...props}>
      <path
        fill="currentColor"
        d="M5.5 3A3.5 3.5 0 0 0 2 6.5v11A3.5 3.5 0 0 0 5.5 21h13a3 3 0 0 0 3-3v-1.5H17a4.5 4.5 0 1 1 0-9h4.5V9a3 3 0 0 0-2-2.83V5a2 2 0 0 0-2-2zm0 2h12v1h-12a.5.5 0 0 1 0-1ZM17 9.5a2.5 2.5 0 0 0 0 5h5v-5zm0 1.5a1 1 0 1 1 0 2 1 1 0 0 1 0-2Z"
      />
    </Drawing>
  )
}

/** A page of ruled lines, and a monkey who waits for the first words on it. */
export function EmptyStateHistoryMonkey(props: DrawingProps) {
  return (
    <Drawing viewBox="0 0 87 58" {...props}>
      <rect x="1" y="7" width="40" height="50" rx="5" fill="#FBF7EC" stroke="#3C4650" strokeWidth="1.6" />
      <path
        d="M9 19h24M9 27h24M9 35h18M9 43h21"
        stroke="#3C4650"
        strokeWidth="1.6"
        strokeLinecap="round"
        opacity=".45"
      />
      <path d="M76 44c8 0 9-9 4-11" stroke="#3C4650" strokeWidth="2.6" strokeLinecap="round" />
      <path d="M50 57c0-12 5-19 13-19s13 7 13 19z" fill="#3C4650" />
      <path d="M57 57c0-8 2-12 6-12s6 4 6 12z" fill="#FBF7EC" />
      <circle cx="49.5" cy="21" r="5.5" fill="#3C4650" />
      <circle cx="76.5" cy="21" r="5.5" fill="#3C4650" />
      <circle cx="49.5" cy="21" r="2.6" fill="#FBF7EC" />
      <circle cx="76.5" cy="21" r="2.6" fill="#FBF7EC" />
      <circle cx="63" cy="21" r="14" fill="#3C4650" />
      <path
        d="M63 15.5c-2-3.5-9.5-2.5-9.5 3.5 0 2.5 1 3.5 1 6 0 5 4 8 8.5 8s8.5-3 8.5-8c0-2.5 1-3.5 1-6 0-6-7.5-7-9.5-3.5Z"
        fill="#FBF7EC"
      />
      <circle cx="58.5" cy="20" r="1.5" fill="#3C4650" />
      <circle cx="67.5" cy="20" r="1.5" fill="#3C4650" />
      <path d="M59 27c2.5 2 5.5 2 8 0" stroke="#3C4650" strokeWidth="1.5" strokeLinecap="round" />
      <path d="M52 47c-5-1-8-3-11-7" stroke="#3C4650" strokeWidth="3.4" strokeLinecap="round" />
    </Drawing>
  )
}

export function LightBulb(props: DrawingProps) {
  return (
    <Drawing viewBox="0 0 25 26" stroke="#3C4650" strokeWidth="1.5" strokeLinecap="round" {...props}>
      <path d="M12.5 1v2.5M3.8 4.8l1.8 1.8M21.200 4.8l-1.8 1.8M1 13h2.5M21.5 13H24" />
      <path
        strokeLinejoin="round"
        d="M9.5 20.5v-1.300c0-1-.6-1.700-1.300-2.5a6 6 0 1 1 8.6 0c-.7.8-1.300 1.5-1.300 2.5v1.300z"
      />
      <path d="M10 23h5M11.5 25h2" />
    </Drawing>
  )
}
