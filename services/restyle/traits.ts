/** What a style asks for, read from the words in which a person describes it. */
export interface Traits {
  wording: 'plain' | 'formal' | 'casual'
  /** Hedges and padding are left out. */
  direct: boolean
  /** Ends on a high note. */
  warm: boolean
  layout: 'text' | 'mail' | 'list'
  letters: 'sentence' | 'lower' | 'upper'
  /** A short message ends without a full stop. */
  openEnd: boolean
}

/** "Avoid slang" asks for the opposite of slang: what is ruled out must not count as asked for. */
const RULED_OUT = /\b(?:avoid|without|never|no|not|don't|less)\b[^.;!?\n]*/gi

export function traitsOf(...descriptions: string[]): Traits {
  const wish = descriptions.join('\n').replace(RULED_OUT, '').toLowerCase()
  const asks = (words: RegExp): boolean => words.test(wish)
  const formal = asks(/\b(?:formal|professional|polite|business|polished|workplace|respectful|official)/)
  const casual = asks(/\b(?:casual|friendly|warm|relaxed|chat|informal|approachable|conversational)/)
  return {
    wording: formal ? 'formal' : casual ? 'casual' : 'plain',
    direct: asks(/\b(?:concise|short|brief|direct|confident|assertive|crisp|to the point|summar|tight)/),
    warm: asks(/\b(?:friendly|warm|cheerful|enthusiastic|excited|upbeat)/),
    layout: asks(/\be-?mails?\b|\bletter\b(?! case)/)
      ? 'mail'
      : asks(/\b(?:bullet|lists?\b|action items|checklist|status updates?\b)/)
        ? 'list'
        : 'text',
    letters: asks(/\bupper[ -]?case|all caps|capital letters|capitals/)
      ? 'upper'
      : asks(/\blower[ -]?case|small letters/)
        ? 'lower'
        : 'sentence',
    openEnd: asks(/\b(?:quick message|text message|chat message)/),
  }
}
