import { escapeHtml } from '../../../shared/text/html'
import type { SystemIntegration } from '../ports'

export const toClipboardHtml = (plain: string): string => escapeHtml(plain).replace(/\r?\n/g, '<br>')

export const copyText = (system: Pick<SystemIntegration, 'offerText'>, text: string): Promise<void> =>
  system.offerText({ text, html: toClipboardHtml(text) })
