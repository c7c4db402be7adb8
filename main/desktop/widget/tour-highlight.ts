/*
 * Hands on the wanted highlight while the main window is visible, and an inactive one otherwise.
 * The last request is kept, so that a window shown or restored later brings it back without a new
 * call.
 */
import type { Platform } from '../../../platform'
import type { TourHighlight } from './state'

interface TourHighlightDeps {
  windows: Platform['windows']
  isMainWindowVisible(): boolean
  show(highlight: TourHighlight): void
}

/** The tour darkens the screen around the widget only while its window is there to tell why. */
export function createTourHighlight({ windows, isMainWindowVisible, show }: TourHighlightDeps) {
  let wanted: TourHighlight = { active: false }
  const sync = (): void => show(isMainWindowVisible() ? wanted : { active: false })

  windows.onCreated((window) => {
    const syncIfWanted = () => {
      if (wanted.active) sync()
    }
    window.onShow(syncIfWanted)
    window.onHide(syncIfWanted)
    window.onMinimize(syncIfWanted)
    window.onRestore(syncIfWanted)
    // The inactive highlight goes out before wanted is reset, since the check needs the old value.
    window.onClosed(() => {
      if (wanted.active) show({ active: false })
      wanted = { active: false }
    })
  })

  return function setTourHighlight(highlight: TourHighlight): void {
    wanted = highlight
    sync()
  }
}
