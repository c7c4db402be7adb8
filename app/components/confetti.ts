/** Of 200 particles each burst has its share. */
const BURSTS = [
  { particleCount: 50, spread: 26, startVelocity: 55 },
  { particleCount: 40, spread: 60 },
  { particleCount: 70, spread: 100, decay: 0.91, scalar: 0.8 },
  { particleCount: 20, spread: 120, startVelocity: 25, decay: 0.92, scalar: 1.2 },
  { particleCount: 20, spread: 120, startVelocity: 45 },
]

/** Loaded when there is something to celebrate; by then the moment may have passed. */
export async function fireConfetti(isStillWanted: () => boolean = () => true): Promise<void> {
  const { default: confetti } = await import('canvas-confetti')
  if (!isStillWanted()) return
  // The page may start no worker of the library's making.
  const fire = confetti.create(undefined, { resize: true, useWorker: false, disableForReducedMotion: true })
  for (const burst of BURSTS) void fire({ ...burst, origin: { x: 0.5, y: 0.6 }, zIndex: 100 })
}
