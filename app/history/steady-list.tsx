import { Component, createRef, type ReactNode, type RefObject } from 'react'
import { animate } from '../components/animate'
import { giveKeyboard } from '../components/keyboard-place'
import { prefersStillness } from '../components/stillness'
import { subtleLayoutTransition } from './entry/motion'
import type { SpeechHistoryItem } from './item'

interface SteadyListProps {
  /** The element that scrolls, where the list is long. */
  scrollArea?: RefObject<HTMLElement | null>
  /** The takes of the entries, in their order. */
  items: readonly SpeechHistoryItem[]
  className?: string
  children: ReactNode
}

type Places = Map<string, number>

interface Before {
  places: Places
  /** The place of the entry that has the keyboard; -1 for none. */
  keyboardAt: number
}

/**
 * Finds the first entry in sight by halving the list: the web engine would have to lay out each one that it is asked
 * about.
 */
function firstInSight(entries: HTMLElement[]): number {
  let [from, to] = [0, entries.length]
  while (from < to) {
    const middle = Math.floor((from + to) / 2)
    if (entries[middle]!.getBoundingClientRect().bottom > 0) to = middle
    else from = middle + 1
  }
  return from
}

/**
 * A list whose entries stay where somebody is reading them while others come and go. At the top of the list, or
 * without any scrolling, those that have to move glide to their new places.
 */
export class SteadyList extends Component<SteadyListProps> {
  private readonly list = createRef<HTMLDivElement>()

  private entries(): HTMLElement[] {
    return [...this.list.current!.querySelectorAll<HTMLElement>('[data-entry]')]
  }

  /** Gives the distance from the window's top of the entries in sight, and of those just below. */
  private findPlaces(): Places {
    const entries = this.entries()
    const places: Places = new Map()
    for (const entry of entries.slice(firstInSight(entries))) {
      const { top } = entry.getBoundingClientRect()
      if (top > 2 * innerHeight) break
      places.set(entry.dataset.entry!, top)
    }
    return places
  }

  override getSnapshotBeforeUpdate({ items }: SteadyListProps): Before | null {
    const isOnlyLonger = items.every((item, index) => item.uid === this.props.items[index]?.uid)
    if (isOnlyLonger) return null
    const keyboardAt = this.entries().findIndex((entry) => entry.contains(document.activeElement))
    return { places: this.findPlaces(), keyboardAt }
  }

  override componentDidUpdate(_: SteadyListProps, __: unknown, snapshot: Before | null): void {
    if (!snapshot) return
    const { places: before, keyboardAt } = snapshot
    // The entry that had the keyboard is gone, and the one in its place gets it.
    if (keyboardAt !== -1 && document.activeElement === document.body) {
      const entries = this.entries()
      const next = entries[keyboardAt] ?? entries.at(-1)
      giveKeyboard(next && [...next.querySelectorAll('button')].at(-1))
    }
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
      const entry = this.list.current!.querySelector(`[data-entry="${CSS.escape(uid)}"]`)!
      animate(entry, { transform: [`translateY(${distance}px)`, 'none'] }, subtleLayoutTransition)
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
