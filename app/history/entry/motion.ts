/*
 * Keeps the animation settings together: two timings share one easing curve, and the chip follows
 * a spring.
 */
import { followSpring } from '../../components/travelling-pill'

const subtleEase = 'cubic-bezier(0.22, 1, 0.36, 1)'
export const subtleFadeTransition = { duration: 180, easing: subtleEase }
export const subtleLayoutTransition = { duration: 220, easing: subtleEase }
export const selectionChipTransition = followSpring({ stiffness: 420, damping: 34, mass: 1 })
