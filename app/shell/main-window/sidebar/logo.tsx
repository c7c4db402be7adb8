import { useEffect, useState } from 'react'
import { resource } from '../../../components/resource'

const LOGO_GIF_DURATION_MS = 8000

/**
 * The product's mark and name. The mark moves when it is pointed at, and rests again after a while. A screen reader
 * reads only the name.
 */
export function Logo() {
  const [play, setPlay] = useState(0)
  useEffect(() => {
    if (play === 0) return
    const timer = setTimeout(() => setPlay(0), LOGO_GIF_DURATION_MS)
    return () => clearTimeout(timer)
  }, [play])

  const start = () => setPlay((count) => count + 1)
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: an ornament; nothing is to be reached by it
    // biome-ignore lint/a11y/useKeyWithClickEvents: likewise
    <div className="no-drag-area flex items-center gap-2.5" onPointerEnter={start} onClick={start}>
      {play === 0 ? (
        <img
          src={resource('icons/avatar-svg.svg')}
          alt="wembrix-logo-static"
          aria-hidden
          className="size-7"
        />
      ) : (
        // The address is another one each time, or the picture would go on from where it was.
        <img
          key={play}
          src={`${resource('icons/logo-avatar.gif')}?${play}`}
          alt="wembrix-logo-animated"
          aria-hidden
          className="size-7"
        />
      )}
      <svg viewBox="0 0 50 18" className="h-5 fill-ink-strong" role="img" aria-labelledby="word-mark">
        <title id="word-mark">Wembrix Durur</title>
        <path d="M6.17 16H2.46V13.66H6.01Q7.55 13.66 8.55 13.08Q9.56 12.51 10.05 11.4Q10.54 10.29 10.54 8.71Q10.54 7.14 10.05 6.04Q9.56 4.94 8.57 4.36Q7.58 3.79 6.07 3.79H2.39V1.45H6.25Q8.42 1.45 10.01 2.33Q11.59 3.21 12.45 4.84Q13.31 6.47 13.31 8.71Q13.31 10.96 12.45 12.59Q11.59 14.23 9.99 15.11Q8.4 16 6.17 16ZM3.91 1.45V16H1.16V1.45ZM18.25 16.21Q17.17 16.21 16.34 15.74Q15.52 15.27 15.06 14.36Q14.6 13.45 14.6 12.14V5.69H17.23V11.69Q17.23 12.78 17.76 13.35Q18.28 13.92 19.23 13.92Q19.86 13.92 20.35 13.66Q20.84 13.41 21.12 12.87Q21.4 12.32 21.4 11.48V5.69H24.03V16H21.44V13.35H21.92Q21.43 14.72 20.53 15.47Q19.62 16.21 18.25 16.21ZM25.71 16V5.69H28.24V7.42H28.28Q28.56 6.51 29.17 6.06Q29.77 5.6 30.78 5.6Q31.03 5.6 31.24 5.61Q31.45 5.62 31.6 5.63V7.93Q31.46 7.91 31.12 7.88Q30.77 7.86 30.41 7.86Q29.83 7.86 29.35 8.13Q28.88 8.39 28.61 8.93Q28.34 9.46 28.34 10.26V16ZM36.18 16.21Q35.1 16.21 34.27 15.74Q33.44 15.27 32.98 14.36Q32.52 13.45 32.52 12.14V5.69H35.16V11.69Q35.16 12.78 35.68 13.35Q36.21 13.92 37.16 13.92Q37.79 13.92 38.28 13.66Q38.76 13.41 39.04 12.87Q39.32 12.32 39.32 11.48V5.69H41.95V16H39.37V13.35H39.85Q39.36 14.72 38.45 15.47Q37.55 16.21 36.18 16.21ZM43.64 16V5.69H46.17V7.42H46.2Q46.49 6.51 47.09 6.06Q47.7 5.6 48.71 5.6Q48.96 5.6 49.17 5.61Q49.37 5.62 49.53 5.63V7.93Q49.39 7.91 49.05 7.88Q48.7 7.86 48.34 7.86Q47.75 7.86 47.28 8.13Q46.81 8.39 46.54 8.93Q46.27 9.46 46.27 10.26V16Z" />
      </svg>
    </div>
  )
}
