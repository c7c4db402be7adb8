import { WaitingDots } from './ui/waiting-dots.tsx'

interface SplashScreenProps {
  message?: string
  /** Address of a picture. */
  icon?: string
  className?: string
}

export function SplashScreen({ message = 'Setting up Wembrix', icon, className = '' }: SplashScreenProps) {
  return (
    <div
      role="status"
      aria-live="polite"
      aria-label="Loading"
      className={`flex size-full flex-col items-center justify-center gap-5 ${className}`}
    >
      {/* One of these often takes the place of another: the picture stands still, and only the words come in. */}
      {icon && <img src={icon} alt="" className="size-16" />}
      <p key={message} className="animate-appear text-lead font-medium text-ink [--appear-duration:320ms]">
        {message}
      </p>
      <WaitingDots />
    </div>
  )
}
