/*
 * Asks the core once for the facts about this window and shares them with everything inside it.
 * The title bar gets them as a prop, and the content is drawn at once, without waiting for the
 * answer.
 */
import { createContext, type ReactNode, useContext, useEffect, useState } from 'react'
import type { WindowInit } from '../../../main/ipc/schemas'
import { Titlebar } from './titlebar'

interface WindowContextValue {
  /** Absent until the core has answered. */
  window: WindowInit | undefined
}

const WindowContext = createContext<WindowContextValue | null>(null)

export function useWindowContext(): WindowContextValue {
  const value = useContext(WindowContext)
  // Null means that the provider is missing; a provider whose answer is outstanding gives an
  // object with an undefined window.
  if (!value) throw new Error('useWindowContext must be used within a WindowContextProvider')
  return value
}

export function WindowContextProvider({ children }: { children: ReactNode }) {
  const [facts, setFacts] = useState<WindowInit>()
  useEffect(() => {
    // A failed request leaves the facts undefined, the same as before the answer.
    window.conveyor.window.windowInit().then(setFacts, () => {})
  }, [])
  return (
    <WindowContext value={{ window: facts }}>
      <div className="flex h-full flex-col">
        <Titlebar facts={facts} />
        <div className="min-h-0 flex-1 overflow-x-hidden overflow-y-auto">{children}</div>
      </div>
    </WindowContext>
  )
}
