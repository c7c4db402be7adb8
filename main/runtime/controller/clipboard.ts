import { escapeHtml } from '../../../shared/text/html'
import type { SystemPasteResult } from '../../ipc/schemas'
import type { SystemIntegration } from '../ports'
import { GENERIC_FAILURE_TOAST } from '../texts/texts'

export const toClipboardHtml = (plain: string): string => escapeHtml(plain).replace(/\r?\n/g, '<br>')

export const copyText = (system: Pick<SystemIntegration, 'offerText'>, text: string): Promise<void> =>
  system.offerText({ text, html: toClipboardHtml(text) })

/** In place of a paste when the user has gone somewhere else: the card will put the text on the clipboard. */
export const keepForCard = async (text: string): Promise<SystemPasteResult> =>
  text ? { success: true, clipboardOnly: true } : { success: false, error: GENERIC_FAILURE_TOAST }
