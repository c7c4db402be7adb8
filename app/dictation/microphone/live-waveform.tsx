import { useEffectEvent, useLayoutEffect, useRef } from 'react'
import { useIsWindowVisible } from '../window-visibility'
import { type OpenMicrophone, openMicrophone } from './listen'
import { mirroredBars } from './spectrum'

/** The time between two readings of the microphone. The bars are drawn with every frame. */
const UPDATE_MS = 30
const MIN_BAR_HEIGHT = 4
/** Some headsets have a microphone only while somebody listens: until then, it has been opened anew. */
const CLOSE_MS = 1000

interface LiveWaveformProps {
  /** The microphone's id; null for the system's own choice. */
  deviceId?: string | null
  /** Stands for all microphones that are plugged in. */
  plugged: string
  barWidth?: number
  barGap?: number
  barRadius?: number
  /** The colour of the bars, which is that of the text around them unless another is given. */
  barColor?: string
  height?: number
  sensitivity?: number
  /** The width at each end over which the bars fade away. */
  fadeWidth?: number
  /** Called at every reading with the height of the highest bar, from 0 to 1. */
  onLevel?(level: number): void
  className?: string
}

/**
 * Shows what a microphone hears, for as long as this is on the screen. When the microphone can't be opened, the bars
 * rest until one is plugged in.
 */
export function LiveWaveform(props: LiveWaveformProps) {
  const { deviceId = null, plugged, barWidth = 3, barGap = 1, barRadius = 1.5, barColor, height = 64 } = props
  const { sensitivity = 1, fadeWidth = 24, onLevel, className = '' } = props
  const canvas = useRef<HTMLCanvasElement>(null)
  const microphone = useRef<OpenMicrophone | null>(null)
  const bars = useRef<number[]>([])
  const pitch = barWidth + barGap

  const isVisible = useIsWindowVisible()
  // An unplugged microphone goes on telling its last sound, which must not pass for that of the next one.
  // biome-ignore lint/correctness/useExhaustiveDependencies: one that was unplugged stays silent until it is opened anew.
  useLayoutEffect(() => {
    if (!isVisible) return
    let isOver = false
    const opening = openMicrophone(deviceId).catch(() => null)
    void opening.then((opened) => {
      if (!isOver) microphone.current = opened
    })
    return () => {
      isOver = true
      microphone.current = null
      void opening.then((opened) => setTimeout(() => opened?.close(), CLOSE_MS))
    }
  }, [deviceId, isVisible, plugged])

  const read = useEffectEvent((): void => {
    if (!microphone.current) return
    const slots = Math.floor(canvas.current!.clientWidth / pitch)
    bars.current = mirroredBars(microphone.current.readMagnitudes(), slots, sensitivity)
    onLevel?.(Math.max(0, ...bars.current))
  })

  const draw = useEffectEvent((): void => {
    const surface = canvas.current!
    const { clientWidth: width } = surface
    const scale = devicePixelRatio || 1
    const pixels = [Math.round(width * scale), Math.round(height * scale)] as const
    if (surface.width !== pixels[0]) surface.width = pixels[0]
    if (surface.height !== pixels[1]) surface.height = pixels[1]

    const context = surface.getContext('2d')!
    context.setTransform(scale, 0, 0, scale, 0, 0)
    context.clearRect(0, 0, width, height)
    context.fillStyle = barColor ?? getComputedStyle(surface).color
    bars.current.forEach((bar, index) => {
      const barHeight = Math.max(MIN_BAR_HEIGHT, bar * height * 0.8)
      context.globalAlpha = 0.4 + 0.6 * bar
      context.beginPath()
      context.roundRect(index * pitch, (height - barHeight) / 2, barWidth, barHeight, barRadius)
      context.fill()
    })
    context.globalAlpha = 1
  })

  // The drawing ends in the same moment in which the canvas leaves the page: a later frame would find none.
  useLayoutEffect(() => {
    let lastRead = 0
    let frame = requestAnimationFrame(function next(now) {
      if (now - lastRead > UPDATE_MS) {
        lastRead = now
        read()
      }
      draw()
      frame = requestAnimationFrame(next)
    })
    return () => cancelAnimationFrame(frame)
  }, [])

  const fade = `min(30%, ${fadeWidth}px)`
  return (
    <canvas
      ref={canvas}
      role="img"
      aria-label="Live audio waveform"
      style={{
        height,
        maskImage: `linear-gradient(to right, transparent, #000 ${fade}, #000 calc(100% - ${fade}), transparent)`,
      }}
      className={`block w-full ${className}`}
    />
  )
}
