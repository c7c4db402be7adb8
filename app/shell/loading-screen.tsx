import type { ReactNode } from 'react'
import { resource } from '../components/resource.ts'
import { SplashScreen } from '../components/splash-screen.tsx'

interface LoadingScreenProps {
  /** Empty while nobody knows yet how long it takes; its line keeps its place. */
  message?: string
  children?: ReactNode
}

export function LoadingScreen({ message = '\u00a0', children }: LoadingScreenProps) {
  return (
    <div className="flex h-full flex-col">
      <SplashScreen className="min-h-0 flex-1" message={message} icon={resource('icons/avatar-svg.svg')} />
      {children}
    </div>
  )
}
