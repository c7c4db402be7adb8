/** Whether the user has asked the system for less motion. */
export const prefersStillness = (): boolean => matchMedia('(prefers-reduced-motion: reduce)').matches

/** For what the page scrolls by itself: the web engine glides there whatever the user has asked for. */
export const glide = (): ScrollBehavior => (prefersStillness() ? 'instant' : 'smooth')
