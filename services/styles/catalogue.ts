/** The styles that every account starts with, and the templates that it can copy. */

export interface StyleText {
  label: string
  promptDescription: string
}

interface Template extends StyleText {
  uid: string
  templateId: string
  tag: string
}

/** When the maker wrote the starting styles. */
export const STARTING_STYLES_AT = '2025-05-12T09:00:00.000Z'

export const startingStyles: StyleText[] = [
  {
    label: 'Neutral',
    promptDescription: 'Balanced and natural. Keep my own words, take out fillers, fix the punctuation.',
  },
  {
    label: 'Friendly',
    promptDescription: 'Warm and approachable, as if talking to somebody I like.',
  },
  {
    label: 'Professional',
    promptDescription: 'Polished and formal. Full forms instead of contractions, no slang.',
  },
  { label: 'Concise', promptDescription: 'Short and direct. Leave out whatever does not carry meaning.' },
  {
    label: 'Confident',
    promptDescription: 'Clear and assertive. Leave out hedges such as "I think" or "maybe".',
  },
  {
    label: 'Email',
    promptDescription: 'A professional email with a greeting, the message in paragraphs and a sign-off.',
  },
  { label: 'Bullet list', promptDescription: 'A bullet list with one point on each line.' },
]

export const categories = [
  { label: 'Email', colorCode: '#B1C8D9' },
  { label: 'Messaging', colorCode: '#CDE9E7' },
  { label: 'Documents', colorCode: '#F2D56D' },
  { label: 'Leadership', colorCode: '#E3D3EC' },
  { label: 'Management', colorCode: '#D4E5F1' },
  { label: 'Persuasion', colorCode: '#F5CBB4' },
  { label: 'Documentation', colorCode: '#DCDAD2' },
  { label: 'Urgent', colorCode: '#F2B8B5' },
  { label: 'Creative', colorCode: '#F7D6E6' },
  { label: 'Technical', colorCode: '#C9DCC4' },
]

const template = (tag: string, name: string, label: string, promptDescription: string): Template => ({
  uid: `template_${name}`,
  templateId: name,
  tag,
  label,
  promptDescription,
})

export const templates: Template[] = [
  template(
    'email',
    'client-email',
    'Client email',
    'A polite, professional email to a client, with a greeting and a sign-off.',
  ),
  template(
    'email',
    'friendly-follow-up',
    'Friendly follow-up',
    'A short, friendly email that asks how things stand.',
  ),
  template(
    'messaging',
    'team-chat',
    'Team chat',
    'A casual chat message to a colleague. Contractions are welcome.',
  ),
  template(
    'messaging',
    'quick-text',
    'Quick text',
    'A quick message in small letters, without a final full stop.',
  ),
  template(
    'documents',
    'meeting-notes',
    'Meeting notes',
    'Concise notes as a bullet list, one point a line.',
  ),
  template('documents', 'formal-report', 'Formal report', 'Formal, complete sentences for a report.'),
  template(
    'leadership',
    'clear-direction',
    'Clear direction',
    'Confident and direct: say what happens next.',
  ),
  template('management', 'action-items', 'Action items', 'The action items as a short list.'),
  template('persuasion', 'pitch', 'Pitch', 'Enthusiastic and confident, without hedging.'),
  template('documentation', 'how-to', 'How-to steps', 'A list of steps, each brief and direct.'),
  template('urgent', 'alert', 'Alert', 'Everything in upper case and to the point.'),
  template('creative', 'warm-story', 'Warm story', 'Relaxed, warm and conversational.'),
  template('technical', 'commit-note', 'Change note', 'Brief and precise, as a bullet list of what changed.'),
]

/** Which starting style suits a kind of program, told from its id or name. */
export const usualStyles: Array<[program: RegExp, label: string]> = [
  [/mail|outlook|thunderbird|evolution|geary|spark/i, 'Email'],
  [/slack|discord|telegram|whatsapp|signal|messages|element|teams/i, 'Friendly'],
  [/word|writer|docs|pages|notion/i, 'Professional'],
  [/terminal|code|console|xcode|intellij/i, 'Concise'],
]
