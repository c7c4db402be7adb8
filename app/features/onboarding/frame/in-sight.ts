import { useEffect, useRef } from 'react'
import { glide } from '../../../components/stillness'

/** However small the window is, what answers the user is brought into sight. */
export function useInSight<Answer extends HTMLElement>(answer: unknown) {
  const element = useRef<Answer>(null)
  useEffect(() => {
    if (answer) element.current!.scrollIntoView({ block: 'nearest', behavior: glide() })
  }, [answer])
  return element
}
