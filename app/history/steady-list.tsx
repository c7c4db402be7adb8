import { Component, createRef, type ReactNode, type RefObject } from 'react'
import { prefersStillness } from '../components/step-transition'
import { subtleLayoutTransition } from './entry/motion'

interface SteadyListProps {
  /** The part that scrolls, where the list is long. */
  scrollArea?: RefObject<HTMLElement | null>
  /** The entries come and go only when this changes. */
  version: unknown
  className?: string
  children: ReactNode
}

type Places = Map<string, number>

/**
 * Entries that come and go leave the others where somebody is reading them. At the top of the list, or without any
 * scrolling, those that have to move glide to their new places.
 */
export class SteadyList extends Component<SteadyListProps> {
  private readonly list = createRef<HTMLDivElement>()

  /** How far below the top of the window the entries in sight stand, and those just out of it. */
  private findPlaces(): Places {
    const places: Places = new Map()
    for (const entry of this.list.current!.querySelectorAll<HTMLElement>('[data-entry]')) {
      const { top, bottom } = entry.getBoundingClientRect()
      if (top > 2 * innerHeight) break
      if (bottom > 0) places.set(entry.dataset.entry!, top)
    }
    return places
  }

  override getSnapshotBeforeUpdate(before: SteadyListProps): Places | null {
    return before.version === this.props.version ? null : this.findPlaces()
  }

  override componentDidUpdate(_: SteadyListProps, __: unknown, before: Places | null): void {
    if (!before) return
    const area = this.props.scrollArea?.current
    let places = this.findPlaces()
    if (area && area.scrollTop > 0) {
      const stays = [...before.keys()].find((uid) => places.has(uid))
      if (stays) area.scrollTop += places.get(stays)! - before.get(stays)!
      places = this.findPlaces()
    }
    if (prefersStillness()) return
    for (const [uid, top] of places) {
      const distance = (before.get(uid) ?? top) - top
      if (Math.abs(distance) < 1) continue
      this.list.current
        ?.querySelector(`[data-entry="${CSS.escape(uid)}"]`)
        ?.animate({ transform: [`translateY(${distance}px)`, 'none'] }, subtleLayoutTransition)
    }
  }

  override render(): ReactNode {
    return (
      <div ref={this.list} className={this.props.className}>
        {this.props.children}
      </div>
    )
  }
}
