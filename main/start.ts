// The first file that runs. The desktop takes as long to start as the core's code takes to load, so the one is
// started before the other is loaded.

export { platform } from './beginning'

await import('./index')
