import { askActiveWindow, factsOf } from '../../../gjs/x11/window'

export interface Program {
  /** The class of its window, by which the widget names it too. */
  id: string
  /** 0 when the window doesn't say. */
  pid: number
  window: number
  windowTitle: string
}

export function frontProgram(): Program | null {
  return askActiveWindow((window) => {
    const { id, windowClass, title, pid } = factsOf(window)
    return { id: windowClass, pid, window: id, windowTitle: title }
  })
}
