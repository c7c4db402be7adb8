import type { Clipboard } from '../clipboard'
import type { Link } from '../hosted/link'
import type { ClipboardCalls } from '../hosted/protocol'
import { startHelper } from './helper'

/** The program that owns what the application copies; `prepare` starts it ahead of its first use. */
export function createClipboard(script: string): Clipboard & { prepare(): void } {
  let started: Link<ClipboardCalls> | null = null
  const program = () => {
    started ??= startHelper<Record<string, never>, ClipboardCalls>({
      script,
      // It draws nothing, and the drawing libraries would take most of its memory.
      env: { GDK_DEBUG: 'gl-disable' },
      handlers: () => ({}),
    })
    return started
  }
  return {
    prepare: () => void program(),
    readText: () => program().ask('read'),
    writeText: (text) => program().ask('write', { 'text/plain;charset=utf-8': text }),
    write: ({ text, html }) =>
      program().ask('write', { 'text/plain;charset=utf-8': text, 'text/html': html }),
    save: () => program().ask('save'),
    restore: ({ id }) => program().ask('restore', id),
  }
}
