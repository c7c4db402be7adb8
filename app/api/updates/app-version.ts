import { useEffect, useState } from 'react'
import { trimmedOrNull } from '../../../shared/backend/read'

/** The version of this application: absent until the core has told it, and null when it can't. */
export function useAppVersion(): string | null | undefined {
  const [version, setVersion] = useState<string | null>()
  useEffect(() => {
    window.conveyor.app.version().then(
      (answer) => setVersion(trimmedOrNull(answer)),
      () => setVersion(null),
    )
  }, [])
  return version
}
