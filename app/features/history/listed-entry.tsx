import { memo, useEffect, useRef, useState } from 'react'
import { MODAL_DIALOG_SELECTOR } from '../../components/ui/modal-dialogs'
import { RefinementEntry, type RefinementEntryProps } from '../../history/entry/refinement-entry'
import type { Nearness } from './nearness'

interface ListedEntryProps extends RefinementEntryProps {
  nearness: Nearness
}

/** Whether somebody is at work on the entry. */
const isInUse = (entry: Element): boolean =>
  entry.contains(document.activeElement) || document.querySelector(MODAL_DIALOG_SELECTOR) !== null

/**
 * An entry of a list that may be thousands long. Its buttons take far more memory and time than its text: they are
 * there only near what is in sight.
 */
export const ListedEntry = memo(function ListedEntry({ nearness, ...entry }: ListedEntryProps) {
  const element = useRef<HTMLElement>(null)
  const [isNear, setNear] = useState(nearness.beginsNear)
  useEffect(() => {
    const listed = element.current!
    return nearness.watch(listed, (isNowNear) => setNear(isNowNear || isInUse(listed)))
  }, [nearness])
  return <RefinementEntry ref={element} textOnly={!isNear} {...entry} />
})
