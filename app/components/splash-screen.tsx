import { WaitingDots } from './ui/waiting-dots.tsx'

interface SplashScreenProps {
  message?: string
  /** The address of the picture above the words. */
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
      {/* One such screen often takes the place of another, so the picture stands still and only the words fade in. */}
      {icon && <img src={icon} alt="" className="size-16" />}
      <p key={message} className="animate-appear text-lead font-medium text-ink [--appear-duration:320ms]">
        {message}
      </p>
      <WaitingDots />
    </div>
  )
}
