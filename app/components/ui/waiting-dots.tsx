/** Three dots that say in turn that something is on its way. */
export const WaitingDots = () => (
  <span className="flex gap-1.5" aria-hidden>
    {[0, 150, 300].map((delay) => (
      <span
        key={delay}
        className="size-1.5 animate-dot rounded-full bg-accent-strong"
        style={{ animationDelay: `${delay}ms` }}
      />
    ))}
  </span>
)
