// Sees every key on the desktop and takes none away from the program in front.

import Atspi from 'gi://Atspi?version=2.0'
import { clearUpAfter } from '../../../gjs/program/memory'

let device: unknown

export function watchKeys(onKey: (code: number, pressed: boolean) => void): void {
  if (device) return
  Atspi.init()
  const watched = Atspi.Device.new()
  watched.add_key_watcher((_: unknown, pressed: boolean, code: number) => {
    clearUpAfter(1000)
    onKey(code, pressed)
  })
  device = watched
}
