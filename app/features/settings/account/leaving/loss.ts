// What would be gone from this device with a sign-out, and how to say so.

import { listSonioxRescueRecordingSummaries } from '../../../../api/rescue/client'
import { getHistoryCountsForUser } from '../../../../api/takes/client'

export interface Loss {
  /** How many takes the account does not have. */
  atRisk: number
  /** How many takes there are on this device. */
  total: number
  /** How many recordings have not become text yet. */
  recordings: number
}

/** Counts what a sign-out would delete for good; null when that can't be told. */
export async function countLoss(userUid: string): Promise<Loss | null> {
  try {
    const [{ total, unsynced }, recordings] = await Promise.all([
      getHistoryCountsForUser(userUid),
      listSonioxRescueRecordingSummaries(),
    ])
    return { atRisk: unsynced, total, recordings: recordings.length }
  } catch {
    return null
  }
}

export const losesNothing = (loss: Loss | null): boolean =>
  loss !== null && loss.atRisk === 0 && loss.recordings === 0

export function describeLoss(loss: Loss | null, isSyncOff: boolean): string {
  if (!loss) return 'What is not saved to your account will be deleted for good.'
  const sentences = [
    ...(loss.atRisk > 0 ? describeTakes(loss, isSyncOff) : []),
    ...(loss.recordings > 0 ? [describeRecordings(loss)] : []),
  ]
  return sentences.join(' ')
}

function describeTakes({ atRisk, total }: Loss, isSyncOff: boolean): string[] {
  const saved = Math.max(0, total - atRisk)
  const isOne = atRisk === 1
  const none = isOne
    ? 'your only transcription is not saved to your account'
    : `none of your ${total} transcriptions are saved to your account`
  const unsaved =
    saved > 0
      ? `${atRisk} of your ${total} transcriptions here ${isOne ? 'is' : 'are'} not saved to your account yet`
      : none
  const others =
    saved === 1 ? 'other one is in your account and comes' : `other ${saved} are in your account and come`
  const why = isSyncOff ? `History sync is off, so ${unsaved}` : unsaved[0]!.toUpperCase() + unsaved.slice(1)
  return [
    `${why} - signing out deletes ${isOne ? 'it' : 'them'} for good.`,
    ...(saved > 0 ? [`The ${others} back when you sign in again.`] : []),
    ...(isSyncOff ? [`Save your history to keep ${isOne ? 'it' : 'the ones you want'}.`] : []),
  ]
}

function describeRecordings({ recordings, atRisk }: Loss): string {
  const isOne = recordings === 1
  const what = `${recordings} ${isOne ? 'recording has' : 'recordings have'} not become text yet`
  const end =
    atRisk > 0
      ? `and ${isOne ? 'goes' : 'go'}, too`
      : `- signing out deletes ${isOne ? 'it' : 'them'} for good`
  return `${what} ${end}. You can still recover ${isOne ? 'it' : 'them'} in your history.`
}
