/*
 * Starts the page: what concerns the whole window is installed first, then the tree is rendered.
 * The order of nesting matters. AnalyticsBootstrap stands outside the error boundary, so it stays
 * mounted when a failure below brings up the fallback, while AnalyticsIdentity needs the session
 * and so stands inside AuthProvider.
 */
import '@fontsource-variable/inter'
import './styles.css'
import { QueryClientProvider } from '@tanstack/react-query'
import { createRoot } from 'react-dom/client'
import { useAnalytics } from './analytics/use-analytics'
import { createQueryClient, QuerySyncProvider } from './api/query'
import { AuthProvider } from './api/session/auth'
import { installStandAloneBridge } from './api/stand-alone'
import { countEachPressOnce } from './components/presses'
import { AnalyticsBootstrap, AnalyticsIdentity } from './shell/analytics'
import { App } from './shell/app'
import { ErrorBoundary } from './shell/error-boundary'
import { ErrorFallback } from './shell/error-fallback'
import { WindowContextProvider } from './shell/frame/window-context'

countEachPressOnce(window)
installStandAloneBridge()
// The messages of libraries are of no use to anybody here; their errors are.
for (const output of ['log', 'warn', 'info', 'debug'] as const) console[output] = () => {}

/**
 * Made outside the component, so that rendering Root again can't replace the cache. Both query
 * providers must get this same client.
 */
const queryClient = createQueryClient()

function Root() {
  const { captureException } = useAnalytics()
  return (
    <>
      <AnalyticsBootstrap />
      <ErrorBoundary
        fallback={<ErrorFallback />}
        onError={(error) => captureException(error, { source: 'root_error_boundary' })}
      >
        <QueryClientProvider client={queryClient}>
          <QuerySyncProvider cache={queryClient}>
            <AuthProvider>
              <AnalyticsIdentity />
              <WindowContextProvider>
                <App />
              </WindowContextProvider>
            </AuthProvider>
          </QuerySyncProvider>
        </QueryClientProvider>
      </ErrorBoundary>
    </>
  )
}

// The page must hold an element with the id `app`; without it createRoot throws.
createRoot(document.getElementById('app')!).render(<Root />)
