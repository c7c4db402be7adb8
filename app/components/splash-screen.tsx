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
      className={`flex size-full animate-appear flex-col items-center justify-center gap-5 [--appear-duration:320ms] ${className}`}
    >
      {icon && <img src={icon} alt="" className="size-16" />}
      <p className="text-lead font-medium text-ink">{message}</p>
      <div className="flex gap-1.5">
        {[0, 150, 300].map((delay) => (
          <span
            key={delay}
            className="size-1.5 animate-dot rounded-full bg-accent-strong"
            style={{ animationDelay: `${delay}ms` }}
          />
        ))}
      </div>
    </div>
  )
}
