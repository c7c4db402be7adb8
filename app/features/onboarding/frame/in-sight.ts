import { useEffect, useRef } from 'react'
import { glide } from '../../../components/stillness'

/** Scrolls to what answers the user, as soon as it is there: in a small window it may lie outside. */
export function useInSight<Answer extends HTMLElement>(answer: unknown) {
  const element = useRef<Answer>(null)
  useEffect(() => {
    if (answer) element.current!.scrollIntoView({ block: 'nearest', behavior: glide() })
  }, [answer])
  return element
}
