import { useEffect, useEffectEvent } from 'react'
import type { WidgetCommand } from '../../../../main/ipc/notifications'

/** What is done on the keyboard and the widget. While somebody is new here, the window acts on it, not the core. */
export function useWidgetCommands(isActive: boolean, onCommand: (command: WidgetCommand) => void): void {
  const handle = useEffectEvent((event: Event) => onCommand((event as CustomEvent<WidgetCommand>).detail))
  useEffect(() => {
    if (!isActive) return
    const listener = (event: Event) => handle(event)
    window.addEventListener('wembrix:widget-hotkey', listener)
    return () => window.removeEventListener('wembrix:widget-hotkey', listener)
  }, [isActive])
}
