import type { ReactNode } from 'react'
import { resource } from '../components/resource.ts'
import { SplashScreen } from '../components/splash-screen.tsx'

interface LoadingScreenProps {
  /** What is said below the picture. While it is empty, its line keeps its place. */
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
