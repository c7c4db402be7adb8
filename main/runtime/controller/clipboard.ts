import { escapeHtml } from '../../../shared/text/html'
import type { SystemPasteResult } from '../../ipc/schemas'
import type { SystemIntegration } from '../ports'
import { GENERIC_FAILURE_TOAST } from '../texts/texts'

type Clipboard = Pick<SystemIntegration, 'writeRichClipboard'>

export const toClipboardHtml = (plain: string): string => escapeHtml(plain).replace(/\r?\n/g, '<br>')

export async function copyText(system: Clipboard, text: string): Promise<void> {
  await system.writeRichClipboard({ text, html: toClipboardHtml(text) })
}

/** Copies a text instead of pasting it, when the user has gone somewhere else. */
export async function leaveOnClipboard(system: Clipboard, text: string): Promise<SystemPasteResult> {
  if (!text) return { success: false, error: GENERIC_FAILURE_TOAST }
  await copyText(system, text)
  return { success: true, clipboardOnly: true }
}
