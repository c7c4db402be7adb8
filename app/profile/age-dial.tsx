import {
  type KeyboardEvent,
  type PointerEvent,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import { inputLook } from '../components/ui/field'
import { AGE_DEFAULT, AGE_MAX, AGE_MIN } from './age'
import { RollingText } from './rolling-text'

/** How many pixels of the wheel or of a drag make one year. */
const STEP_PX = 22

interface AgeDialProps {
  /** The age as it was typed, which may be empty or not valid yet. */
  value: string
  onChange(age: string): void
  min?: number
  max?: number
  disabled?: boolean
  className?: string
}

/** An age that can be typed, scrolled, or dragged up and down. */
export function AgeDial(props: AgeDialProps) {
  const { value, onChange, min = AGE_MIN, max = AGE_MAX, disabled = false, className = '' } = props
  const dial = useRef<HTMLDivElement>(null)
  const [direction, setDirection] = useState<1 | -1>(1)
  const travel = useRef(0)
  const draggedFrom = useRef<number | null>(null)
  /** The value after the last turn of the wheel, which turns faster than the dial is drawn. */
  const latest = useRef(value)
  useLayoutEffect(() => {
    latest.current = value
  })

  const clamp = (age: number) => Math.min(max, Math.max(min, age))
  function step(years: number): void {
    if (disabled || years === 0) return
    setDirection(years > 0 ? 1 : -1)
    latest.current = String(clamp(Number(latest.current || AGE_DEFAULT) + years))
    onChange(latest.current)
  }
  /** Changes the age by a distance. What is left over from whole years counts for the next move. */
  function move(distance: number): void {
    travel.current += distance
    const years = Math.trunc(travel.current / STEP_PX)
    travel.current -= years * STEP_PX
    step(years)
  }

  const onWheel = useEffectEvent((event: WheelEvent) => {
    if (disabled) return
    event.preventDefault()
    move(-event.deltaY)
  })
  // The listener is added by hand, because one of React's could not keep the page from scrolling.
  useEffect(() => {
    const element = dial.current!
    const listen = (event: WheelEvent) => onWheel(event)
    element.addEventListener('wheel', listen, { passive: false })
    return () => element.removeEventListener('wheel', listen)
  }, [])

  function onKeyDown(event: KeyboardEvent): void {
    const years = { ArrowUp: 1, ArrowDown: -1 }[event.key]
    if (!years) return
    event.preventDefault()
    step(years)
  }
  function onPointerDown(event: PointerEvent): void {
    if (disabled) return
    travel.current = 0
    draggedFrom.current = event.clientY
    dial.current!.setPointerCapture(event.pointerId)
  }
  function onPointerMove(event: PointerEvent): void {
    if (draggedFrom.current === null) return
    move(draggedFrom.current - event.clientY)
    draggedFrom.current = event.clientY
  }
  const onPointerEnd = () => {
    draggedFrom.current = null
  }

  return (
    <div
      ref={dial}
      onPointerDown={onPointerDown}
      onPointerMove={onPointerMove}
      onPointerUp={onPointerEnd}
      onPointerCancel={onPointerEnd}
      className={`relative h-9 w-14 touch-none ${className}`}
    >
      {/* The field shows only its caret: the text is drawn by what rolls above it. */}
      <input
        type="text"
        role="spinbutton"
        inputMode="numeric"
        autoComplete="off"
        aria-label="Age"
        aria-valuemin={min}
        aria-valuemax={max}
        aria-valuenow={value ? Number(value) : undefined}
        value={value}
        disabled={disabled}
        onChange={({ target }) => onChange(target.value.replace(/\D/g, '').slice(0, 3))}
        onBlur={() => value && onChange(String(clamp(Number(value))))}
        onKeyDown={onKeyDown}
        className={`size-full cursor-ns-resize text-center font-bold text-transparent! caret-ink ${inputLook}`}
      />
      <RollingText
        text={value || '–'}
        direction={direction}
        className="pointer-events-none absolute inset-px mask-y-from-70% font-bold text-ink-strong"
      />
    </div>
  )
}
