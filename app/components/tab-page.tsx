import type { ReactNode, Ref } from 'react'

interface TabPageProps {
  children: ReactNode
  className?: string
  contentClassName?: string
  /** The element that scrolls. */
  contentRef?: Ref<HTMLDivElement>
}

/**
 * A page of the main window. All of them have one column of the same width, which scrolls wherever in the window the
 * pointer is.
 */
export function TabPage({ children, className = '', contentClassName = '', contentRef }: TabPageProps) {
  return (
    <div className={`flex h-full max-h-full flex-col overflow-y-hidden ${className}`}>
      <div
        ref={contentRef}
        // It is positioned, for else whatever is positioned in it would make the window itself scroll.
        className={`scrollbar-none relative min-h-0 flex-1 overflow-y-auto px-[max(2.5rem,calc((100%-900px)/2))] py-8 ${contentClassName}`}
      >
        {children}
      </div>
    </div>
  )
}
