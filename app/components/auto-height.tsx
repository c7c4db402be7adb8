import { type ReactNode, useEffect, useRef, useState } from 'react'

/** Grows and shrinks smoothly with what it holds. */
export function AutoHeight({ children, className = '' }: { children: ReactNode; className?: string }) {
  const content = useRef<HTMLDivElement>(null)
  const [height, setHeight] = useState<number>()
  useEffect(() => {
    const observer = new ResizeObserver(() => setHeight(content.current?.offsetHeight))
    observer.observe(content.current!)
    return () => observer.disconnect()
  }, [])
  return (
    <div style={{ height }} className={`overflow-hidden transition-[height] duration-200 ${className}`}>
      <div ref={content}>{children}</div>
    </div>
  )
}
