/*
 * Holds pictures as code, so that they can take colours and attributes from the page. Each one
 * hands its shapes to Drawing, which makes the svg element and settles what a screen reader hears
 * of it. A caller's props are spread after a picture's own, so they can replace its viewBox or
 * stroke.
 */
import type { ComponentProps } from 'react'

interface DrawingProps extends ComponentProps<'svg'> {
  title?: string
  titleId?: string
}

/**
 * With a title the svg is an image whose name is found through titleId, so the two must come
 * together and the id must be unique on the page. Without a title, or with an empty one, it is
 * hidden from screen readers. The rest is spread last and wins over fill, role and aria-hidden.
 */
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

/**
 * The path is filled with currentColor, so the icon follows the colour of the text around it.
 */
export function WalletIcon(props: DrawingProps) {
  return (
    <Drawing viewBox="0 0 24 24" {...props}>
      <path
        fill="currentColor"
        d="M5.5 3A3.5 3.5 0 0 0 2 6.5v11A3.5 3.5 0 0 0 5.5 21h13a3 3 0 0 0 3-3v-1.5H17a4.5 4.5 0 1 1 0-9h4.5V9a3 3 0 0 0-2-2.83V5a2 2 0 0 0-2-2zm0 2h12v1h-12a.5.5 0 0 1 0-1ZM17 9.5a2.5 2.5 0 0 0 0 5h5v-5zm0 1.5a1 1 0 1 1 0 2 1 1 0 0 1 0-2Z"
      />
    </Drawing>
  )
}

/** A ruled page, and a monkey who waits for the first words on it. */
export function EmptyStateHistoryMonkey(props: DrawingProps) {
  // The monkey has units of its own: its point 0,0 lands at 63.5,57, level with the lower edge of
  // the page (7 + 50), and a stroke of 14 becomes 14 × .17, about 2.4 wide. Lines of length .1
  // with round caps are dots as wide as their stroke. Later shapes cover earlier ones, so their
  // order matters.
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
      {/* The character of resources/pictures, in the two colours of an empty page. */}
      <g transform="translate(63.5 57) scale(.17)" strokeLinecap="round">
        <path d="M54-24C104-14 128-44 116-76C106-102 78-88 90-72" stroke="#3C4650" strokeWidth="14" />
        <path
          d="M-32-132C-52-118-64-74-66-36C-67-14-52-5 0-5S67-14 66-36C64-74 52-118 32-132C16-140-16-140-32-132Z"
          fill="#9AA3AA"
        />
        <path d="M-19.5-82v4M-9.5-87v13M0-92v24M9.5-87v13M19.5-82v4" stroke="#FBF7EC" strokeWidth="5" />
        <path d="M-38-106Q-80-120-118-115M38-106Q64-87 51-69" stroke="#9AA3AA" strokeWidth="30" />
        <path d="M-136-112h.1M35-56h.1" stroke="#3C4650" strokeWidth="33" />
        <path d="M-59-15l18-4M41-19l18 4" stroke="#3C4650" strokeWidth="40" />
        <path d="M-58-15l10-3M48-18l10 3" stroke="#E3DDD0" strokeWidth="20" />
        <g transform="translate(0 -194) rotate(-4 0 60)">
          <path d="M-80-3h.1M87-3h.1" stroke="#3C4650" strokeWidth="58" />
          <path d="M-82-2h.1M89-2h.1" stroke="#E3DDD0" strokeWidth="35" />
          <path
            d="M-20-74C-20-92-8-106 12-108C7-101 7-97 9-93C16-98 26-98 33-93C24-90 20-84 20-74C60-66 85-40 87-4C90 46 54 76 0 76S-90 46-87-4C-85-40-60-66-20-74Z"
            fill="#3C4650"
          />
          <path
            d="M-6-32C-12-32-16-37-22-41C-48-57-76-35-74-3C-73 9-77 15-77 27C-77 54-44 69-6 69S65 54 65 27C65 15 61 9 62-3C64-35 36-57 10-41C4-37 0-32-6-32Z"
            fill="#FBF7EC"
          />
          <path d="M-41 0v5M23 0v5" stroke="#3C4650" strokeWidth="21" />
          <path d="M-37-3h.1M27-3h.1" stroke="#FBF7EC" strokeWidth="8" />
          <path d="M-61 30h6M43 30h6" stroke="#E3DDD0" strokeWidth="16" />
          <path d="M-12 21h6M-23 37Q-9 50 5 37" stroke="#3C4650" strokeWidth="6" />
        </g>
      </g>
    </Drawing>
  )
}

/**
 * The three paths inherit the stroke from the svg, so one stroke prop recolours the whole bulb.
 */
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
