/** Whether the user has asked the system for less motion. */
export const prefersStillness = (): boolean => matchMedia('(prefers-reduced-motion: reduce)').matches

/**
 * How to scroll where the page does it by itself: the web engine would glide there even for people who have asked for
 * less motion.
 */
export const glide = (): ScrollBehavior => (prefersStillness() ? 'instant' : 'smooth')
