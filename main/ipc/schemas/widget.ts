import * as z from 'zod'
import { noArgs, nothing } from './channel'

const systemPasteReplaceInputSchema = z.object({
  text: z.string(),
  preserveClipboard: z.boolean().optional(),
  targetApp: z.string().optional(),
})
export type SystemPasteReplaceInput = z.output<typeof systemPasteReplaceInputSchema>

const systemPasteInputSchema = systemPasteReplaceInputSchema.extend({
  /** A voice command that replaces a selection drops the selection's old formatting. */
  resetFormatting: z.boolean().optional(),
})
export type SystemPasteInput = z.output<typeof systemPasteInputSchema>

const systemPasteResultSchema = z.object({
  success: z.boolean(),
  /** A message for the user. */
  error: z.string().optional(),
  /** The text was left on the clipboard for the user to paste. */
  clipboardOnly: z.boolean().optional(),
  /** The target field was seen to hold the text. */
  verified: z.boolean().optional(),
})
export type SystemPasteResult = z.output<typeof systemPasteResultSchema>

const selectionCaptureResultSchema = z.object({
  success: z.boolean(),
  text: z.string().optional(),
  error: z.string().optional(),
  packageId: z.string().optional(),
  appName: z.string().optional(),
})
export type SelectionCaptureResult = z.output<typeof selectionCaptureResultSchema>

const widgetLogLineSchema = z.object({
  level: z.enum(['log', 'warn', 'error']),
  message: z.string(),
  details: z.string().optional(),
})

export const widgetIpcSchema = {
  'widget-log': { args: z.tuple([widgetLogLineSchema]), return: nothing },
  'system-paste-text': { args: z.tuple([systemPasteInputSchema]), return: systemPasteResultSchema },
  'system-paste-replace-text': {
    args: z.tuple([systemPasteReplaceInputSchema]),
    return: systemPasteResultSchema,
  },
  'system-copy-selection': { args: noArgs, return: selectionCaptureResultSchema },
}
