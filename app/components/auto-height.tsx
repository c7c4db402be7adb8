import { type ReactNode, useEffect, useRef, useState } from 'react'

/** A box that grows and shrinks smoothly with what it holds. */
export function AutoHeight({ children, className = '' }: { children: ReactNode; className?: string }) {
  const content = useRef<HTMLDivElement>(null)
  const [height, setHeight] = useState<number>()
  useEffect(() => {
    const observer = new ResizeObserver(() => setHeight(content.current?.offsetHeight))
    observer.observe(content.current!)
    return () => observer.disconnect()
  }, [])
  return (
    <div
      style={{ height }}
      className={`-m-1.5 overflow-hidden transition-[height] duration-200 ${className}`}
    >
      {/* The padding leaves room for the outline of what has the focus. */}
      <div ref={content} className="p-1.5">
        {children}
      </div>
    </div>
  )
}
