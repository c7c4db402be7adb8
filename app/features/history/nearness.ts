/**
 * How far above and below the visible part entries count as near: twice its height, so that they are ready in time.
 */
const MARGIN = '200% 0px'

export type Nearness = ReturnType<typeof createNearness>

/** Tells the entries of a long list whether they are in sight or will be soon. */
export function createNearness(list: { current: Element | null }) {
  const tellers = new Map<Element, (isNear: boolean) => void>()
  let observer: IntersectionObserver | null = null
  const tellAll: IntersectionObserverCallback = (changes) => {
    for (const { target, isIntersecting } of changes) tellers.get(target)?.(isIntersecting)
  }

  return {
    /** Whether an entry that joins the list now may be in sight at once. Later ones join where nobody sees them. */
    beginsNear: () => observer === null,
    watch(entry: Element, tell: (isNear: boolean) => void): () => void {
      observer ??= new IntersectionObserver(tellAll, { root: list.current, rootMargin: MARGIN })
      tellers.set(entry, tell)
      observer.observe(entry)
      return () => {
        tellers.delete(entry)
        observer?.unobserve(entry)
      }
    },
  }
}
