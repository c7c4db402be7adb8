/*
 * Defines the kinds of issue that a user can report, the body that is sent, and the check that a
 * form must pass first. The list of kinds supplies both the choices on the page and the type of
 * the value sent, so the two can't drift apart. The check returns messages in form order, and an
 * empty list means that the report can go out.
 */
import type { DeviceMetadata, OtherDevice } from './device'

/**
 * The page shows the description as a hint once its type is chosen. The as const keeps the values
 * literal, which IssueType below depends on.
 */
export const ISSUE_TYPES = [
  {
    value: 'TRANSCRIPT',
    label: 'Transcript problem',
    description: 'Missing words, wrong words, or poor dictation quality.',
  },
  {
    value: 'AUDIO',
    label: 'Audio / microphone',
    description: 'Mic capture, input device, or no audio picked up.',
  },
  {
    value: 'STYLE',
    label: 'Style or formatting',
    description: 'A style rewrote text badly, or the wrong style was applied.',
  },
  {
    value: 'DICTIONARY',
    label: 'Dictionary problem',
    description: 'Custom words not replaced, or replaced when they should not be.',
  },
  {
    value: 'WIDGET',
    label: 'Widget problem',
    description: 'Floating widget placement, insertion, or review-before-insert.',
  },
  {
    value: 'HOTKEY',
    label: 'Shortcuts',
    description: 'Hold-to-dictate or your main shortcut not starting Wembrix.',
  },
  { value: 'BUG', label: 'Bug or crash', description: 'Something broke, froze, or threw an error.' },
  {
    value: 'UI',
    label: 'UI / usability',
    description: 'Confusing layout, broken flow, or hard-to-find controls.',
  },
  {
    value: 'PERFORMANCE',
    label: 'Slow or performance',
    description: 'Lag, slow transcription, or high resource usage.',
  },
  { value: 'BILLING', label: 'Credits or billing', description: 'Credits, plan, or payment problems.' },
  { value: 'AUTH', label: 'Login or signup', description: 'Cannot sign in, sign up, or stay logged in.' },
  {
    value: 'OTHER',
    label: 'Something else',
    description: 'Anything that does not fit the categories above.',
  },
] as const
export type IssueType = (typeof ISSUE_TYPES)[number]['value']

export interface ReportIssueBody {
  issueType: IssueType
  description: string
  /**
   * Carries the form's optional extra context.
   */
  customField?: string
  /** The history entry that the report is about. */
  transcriptionUid?: string
  metadata: DeviceMetadata
}

/**
 * Measured after trimming, for issue reports and feature requests alike.
 */
export const MIN_DESCRIPTION_LENGTH = 20

interface IssueFormValues {
  /**
   * Null until the user picks a type.
   */
  issueType: IssueType | null
  description: string
  /** The device that has the problem; null when it is this computer. */
  otherDevice: OtherDevice | null
}

/** What is still missing before the report can be sent, in the order of the form. */
export function getReportIssueBlockers({ issueType, description, otherDevice }: IssueFormValues): string[] {
  // Order matters, because the report page shows just the first message.
  const blockers: string[] = []
  if (!issueType) blockers.push('Pick the issue type that fits best.')
  // Spaces at the ends don't help: 19 characters with a space on either side still fall short,
  // while 20 pass.
  if (description.trim().length < MIN_DESCRIPTION_LENGTH) {
    blockers.push('Tell us a little more: what you did, and what happened instead.')
  }
  // A name and an operating system are required of another device; its model, architecture and
  // resolution may stay blank. Null skips both checks.
  if (otherDevice && !otherDevice.label.trim()) {
    blockers.push('Add the name or model of the device this happened on.')
  }
  if (otherDevice && !otherDevice.os.trim()) blockers.push('Add the operating system that device runs.')
  return blockers
}
