// What is tried out in each phase of the last lesson: the sample program, the words to say, and what the backend
// is told to make of them.

import type { ToneListItem } from '../../../../shared/tones/catalogue'
import type { LearnPhase } from '../places'

const LEARN_PHASES: readonly LearnPhase[] = ['email', 'slack', 'polish']

interface PhaseConfig {
  heading: string
  appName: string
  /** The name of the style that shows best what the phase is about. */
  toneLabel: string
  additionalInstructions: string
  sampleSpeech: string
}

export const LEARN_PHASE_CONFIG: Record<LearnPhase, PhaseConfig> = {
  email: {
    heading: 'Speak an email, send a written one',
    appName: 'Gmail',
    toneLabel: 'Email',
    additionalInstructions:
      'Convert the transcript into a professional email body only. Do NOT include a subject line or any email headers (Subject, To, CC, BCC, From, Date). Start with a professional greeting. End with a professional closing and a signature. The signature MUST use the SPEAKER information provided in the prompt and include the Name, Designation, Company, and Email when available. Do not add, infer, or invent any information. Rewrite only the transcript in a formal, workplace-appropriate tone.',
    sampleSpeech:
      'Hey Sara, I wrapped up the presentation, could you take a quick look at it before tomorrow?',
  },
  slack: {
    heading: 'Talk naturally. Write professionally.',
    appName: 'Slack',
    toneLabel: 'Professional',
    additionalInstructions:
      'Use a professional, clear, and structured tone. Be concise, polite, and business-appropriate. Avoid emojis and informal expressions. Be technical',
    sampleSpeech:
      'Today was pretty busy. Had a meeting first, then finished the development, aur ab PR review ke liye bhej diya hai.',
  },
  polish: {
    heading: 'Select text, then say what you want changed',
    appName: 'Notion',
    toneLabel: 'Neutral',
    additionalInstructions:
      'The user selected a sentence in a document and spoke a voice command describing how to edit it. Apply the command to the selected text and return only the revised sentence, matching its original tone.',
    sampleSpeech: 'Turn this into a short bulleted status update.',
  },
}

export const POLISH_SAMPLE = [
  'hey quick updte the new login page is done',
  'still testng it shud be ready by tommorow',
  'let me know if u want any changes',
].join('\n')

export type ToneOption = Pick<ToneListItem, 'id' | 'label' | 'description' | 'promptKeywords'>

const plainTone = (id: string, label: string): ToneOption => ({
  id,
  label,
  description: '',
  promptKeywords: [],
})

/** The styles to choose from while those of the account have not been read. */
const FALLBACK_TONES: readonly ToneOption[] = [
  plainTone('neutral', 'Neutral'),
  plainTone('professional', 'Professional'),
  plainTone('friendly', 'Friendly'),
]

/** Finds the style for a phase by its name. Its id may be that of a style which `toLearnTones` adds. */
export function resolveLearnPhaseToneId(phase: LearnPhase, tones: readonly ToneOption[]): string {
  const wanted = LEARN_PHASE_CONFIG[phase].toneLabel.toLowerCase()
  const fits = (text: string) =>
    phase === 'email' ? /e-?mail/i.test(text) : text.trim().toLowerCase() === wanted
  return tones.find(({ id, label }) => fits(label) || fits(id))?.id ?? wanted
}

/** Gives the account's styles, and one more for every phase that has none among them. */
export function toLearnTones(own: readonly ToneOption[] | undefined): ToneOption[] {
  const tones = [...(own?.length ? own : FALLBACK_TONES)]
  for (const phase of LEARN_PHASES) {
    const id = resolveLearnPhaseToneId(phase, tones)
    if (!tones.some((tone) => tone.id === id)) tones.push(plainTone(id, LEARN_PHASE_CONFIG[phase].toneLabel))
  }
  return tones
}
