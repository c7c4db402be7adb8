import { asRecord, textOrEmpty } from '../../../../shared/backend/read'
import type { ApiFetch } from '../../../../shared/backend/request'
import { sanitizeTranscriptText } from '../../../../shared/speech/transcript-text'
import { postJson } from '../../../api/post'
import { markOnboardingTranscriptionUid } from '../../../api/takes/demo-takes'
import { LEARN_PHASE_CONFIG, type ToneOption } from '../learn/phases'
import type { LearnPhase } from '../places'

/** What the backend is asked to do with the words of a demo take. */
export interface DemoJob {
  text: string
  toneId: string
  appName: string
  instructions: string
}

const askForStyle = ({ label }: ToneOption) => `Write it in a ${label.toLowerCase()} style.`

export const toPolishJob = (selected: string, tone: ToneOption): DemoJob => ({
  text: selected,
  toneId: tone.id,
  appName: LEARN_PHASE_CONFIG.polish.appName,
  instructions: askForStyle(tone),
})

export function toDemoJob(phase: LearnPhase, spoken: string, selected: string, tone: ToneOption): DemoJob {
  const { appName, additionalInstructions } = LEARN_PHASE_CONFIG[phase]
  const selection = phase === 'polish' && sanitizeTranscriptText(selected)
  if (selection) return { text: selection, toneId: tone.id, appName, instructions: spoken }
  const hint = tone.id === 'neutral' ? '' : ` ${askForStyle(tone)}`
  return { text: spoken, toneId: tone.id, appName, instructions: additionalInstructions + hint }
}

/**
 * Gives the text that the backend makes of a demo take. The take is marked, so that it never shows up in the history:
 * before it is sent, since the account keeps it also when the answer is lost.
 */
export async function processDemoTake(
  apiFetch: ApiFetch,
  { text, appName, instructions }: DemoJob,
  sttSource: 'soniox' | 'local',
  uid: string,
): Promise<string> {
  markOnboardingTranscriptionUid(uid)
  const response = await postJson(apiFetch, '/transcription', {
    rawTranscript: text,
    appName,
    sttSource,
    additionalInstructions: instructions,
    type: 'voice_command',
    transcriptionUid: uid,
  })
  if (!response.ok) throw new Error(`The demo take was answered with ${response.status}.`)
  const answer = asRecord(await response.json().catch(() => null))
  const data = asRecord(answer?.data) ?? answer
  markOnboardingTranscriptionUid(textOrEmpty(data?.uid))
  return sanitizeTranscriptText(textOrEmpty(data?.cleanedTranscript)) || text
}
