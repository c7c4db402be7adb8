import { deferred } from '../deferred'
import type { DialogProps } from './dialog-window'

/**
 * A dialog, which is open for as long as it is mounted. Several can stand above one another: Escape and a click
 * outside reach only the top one.
 */
export const Dialog = deferred<DialogProps>(async () => (await import('./dialog-window')).DialogWindow)
