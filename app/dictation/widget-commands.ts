import { useEffect, useEffectEvent } from 'react'
import type { WidgetCommand } from '../../main/ipc/notifications'

/**
 * Calls back for whatever somebody does with the shortcuts and the widget. The window hears of it also where the core
 * acts on it.
 */
export function useWidgetCommands(onCommand: (command: WidgetCommand) => void, isActive = true): void {
  const handle = useEffectEvent((event: Event) => onCommand((event as CustomEvent<WidgetCommand>).detail))
  useEffect(() => {
    if (!isActive) return
    const listener = (event: Event) => handle(event)
    window.addEventListener('wembrix:widget-hotkey', listener)
    return () => window.removeEventListener('wembrix:widget-hotkey', listener)
  }, [isActive])
}
