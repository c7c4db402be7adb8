// Paper that bursts from the middle of the window. Each piece is an element that the web engine moves by the clock: a
// canvas over the whole window would be drawn anew for every frame, which without a graphics card takes all there is.

import { prefersStillness } from './stillness'

interface Burst {
  particleCount: number
  /** The angle around straight up in which the pieces fly off, in degrees. */
  spread: number
  /** The speed at the start, in pixels for each sixtieth of a second. */
  startVelocity?: number
  /** The part of the speed that is left after each sixtieth of a second. */
  decay?: number
  scalar?: number
}

const BURSTS: Burst[] = [
  { particleCount: 50, spread: 26, startVelocity: 55 },
  { particleCount: 40, spread: 60 },
  { particleCount: 70, spread: 100, decay: 0.91, scalar: 0.8 },
  { particleCount: 20, spread: 120, startVelocity: 25, decay: 0.92, scalar: 1.2 },
  { particleCount: 20, spread: 120, startVelocity: 45 },
]
const COLORS = ['accent', 'accent-strong', 'pro', 'basic', 'danger']
const DURATION_MS = 3000
const STEPS_PER_SECOND = 60
/** How many pixels everything falls in each sixtieth of a second. */
const GRAVITY = 3
const KEYFRAMES = 16
/** A computer that draws too few frames in this first time gets only half of the paper. */
const FIRST_MS = 400
const EXPECTED_FRAMES = 10

const between = (low: number, high: number) => low + Math.random() * (high - low)

/** The way of one piece, which the air slows down and lets sail. */
function flight({ spread, startVelocity = 45, decay = 0.9 }: Burst): Keyframe[] {
  const angle = (between(-spread, spread) / 2 - 90) * (Math.PI / 180)
  const speed = between(0.5, 1.5) * startVelocity
  const turn = between(-720, 720)
  const flips = between(2, 5)
  return Array.from({ length: KEYFRAMES + 1 }, (_, index) => {
    const share = index / KEYFRAMES
    const steps = (share * DURATION_MS * STEPS_PER_SECOND) / 1000
    const distance = (speed * (1 - decay ** steps)) / (1 - decay)
    const x = Math.cos(angle) * distance
    const y = Math.sin(angle) * distance + GRAVITY * steps
    const tilt = `rotate(${turn * share}deg) scaleY(${Math.cos(flips * Math.PI * share)})`
    return { transform: `translate(${x}px, ${y}px) ${tilt}`, opacity: 1 - share }
  })
}

function createPiece(burst: Burst): HTMLElement {
  const piece = document.createElement('i')
  const size = 9 * (burst.scalar ?? 1)
  const color = COLORS[Math.floor(Math.random() * COLORS.length)]
  piece.style.cssText = `position: absolute; left: 50%; top: 60%; width: ${size}px; height: ${size * 0.7}px; background: var(--color-${color})`
  return piece
}

export function fireConfetti(): void {
  if (prefersStillness()) return
  const air = document.createElement('div')
  air.ariaHidden = 'true'
  air.style.cssText = 'position: fixed; inset: 0; z-index: 100; overflow: hidden; pointer-events: none'
  document.body.append(air)
  for (const burst of BURSTS) {
    for (let count = 0; count < burst.particleCount; count++) {
      const piece = air.appendChild(createPiece(burst))
      piece.animate(flight(burst), { duration: DURATION_MS, fill: 'both' })
    }
  }
  setTimeout(() => air.remove(), DURATION_MS)

  let frames = 0
  let frame = requestAnimationFrame(function count() {
    frames++
    frame = requestAnimationFrame(count)
  })
  setTimeout(() => {
    cancelAnimationFrame(frame)
    if (frames >= EXPECTED_FRAMES) return
    for (const piece of air.querySelectorAll(':nth-child(even)')) piece.remove()
  }, FIRST_MS)
}
