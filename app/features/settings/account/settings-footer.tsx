import type { ReactNode } from 'react'

/** Stays at the lower edge of the section while that is scrolled. Its background reaches across the whole width. */
export const SettingsFooter = ({ children }: { children: ReactNode }) => (
  <footer className="sticky -bottom-8 z-10 mt-auto -mb-8 flex items-center justify-between gap-4 py-3 before:absolute before:-inset-x-8 before:inset-y-0 before:-z-10 before:border-t before:border-line before:bg-card">
    {children}
  </footer>
)
