import { type RefObject, useEffect, useRef } from 'react'

/** How far below the visible part the end of the list may be when more is asked for. */
const LOAD_AHEAD = '200px'

interface LongList {
  /** The element that scrolls. */
  area: RefObject<HTMLElement | null>
  hasMore: boolean
  count: number
  loadMore(): unknown
}

/** Asks for more as soon as the end of a list is near. The element that gets the ref must stand at that end. */
export function useLoadingAhead({ area, hasMore, count, loadMore }: LongList) {
  const end = useRef<HTMLDivElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new observer looks at once whether the end is still near.
  useEffect(() => {
    if (!end.current) return
    const observer = new IntersectionObserver(([entry]) => entry?.isIntersecting && void loadMore(), {
      root: area.current,
      rootMargin: LOAD_AHEAD,
    })
    observer.observe(end.current)
    return () => observer.disconnect()
  }, [area, hasMore, loadMore, count])
  return end
}
