/*
 * Wraps one item of the grid in a list element that fades and scales as it comes and goes, and
 * glides to its new place when its neighbours change.
 */
import { motion, useIsPresent } from 'motion/react'
import { type ReactNode, type Ref, useLayoutEffect, useRef } from 'react'
import { giveKeyboard } from '../../../components/keyboard-place'

interface CellProps {
  /** The list needs the element, so that one card can go while the others close up. */
  ref?: Ref<HTMLLIElement>
  children: ReactNode
}

export function Cell({ ref, children }: CellProps) {
  const isPresent = useIsPresent()
  const content = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    const { activeElement } = document
    // A leaving card stays in the document during its exit animation, so the focused element can
    // still be found in it and handed on.
    if (!isPresent && content.current!.contains(activeElement)) giveKeyboard(activeElement)
  }, [isPresent])
  return (
    <motion.li
      ref={ref}
      layout="position"
      initial={{ opacity: 0, scale: 0.94 }}
      animate={{ opacity: 1, scale: 1 }}
      exit={{ opacity: 0, scale: 0.94 }}
      className="min-w-0"
    >
      <div ref={content} className="contents">
        {children}
      </div>
    </motion.li>
  )
}
