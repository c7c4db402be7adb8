import { type ApplicationOptions, monotonicMs, startApplication } from '../e2e/application'
import { until, type VirtualDesktop } from '../e2e/desktop'

/** An application beside a list of moments: when each thing of a take happened for the first time. */
export async function startTimedApplication(desktop: VirtualDesktop, options: ApplicationOptions = {}) {
  let seen: Record<string, number> = {}
  const see = (event: string, at = monotonicMs()) => {
    seen[event] ??= at
  }
  const application = await startApplication(desktop, {
    ...options,
    onRequest({ speech, path, ms }) {
      if (speech) see(String(speech))
      // The service hears nothing while it starts its recogniser.
      const deafSince = monotonicMs()
      if (speech === 'start') setImmediate(() => see('deafMs', monotonicMs() - deafSince))
      if (path === '/transcription') see('stylingMs', Number(ms))
    },
  })
  return {
    application,
    see,
    happened: (event: string) => until(event, async () => event in seen),
    /** What happened since the last call. */
    takeMoments() {
      const moments = seen
      seen = {}
      return moments
    },
  }
}
