/** What recognisers write in place of sound that they could not understand. */
const IGNORED_TRANSCRIPT_MARKERS = [
  '[BLANK_AUDIO]',
  '[INAUDIBLE]',
  '[inaudible]',
  '>> [INAUDIBLE]',
  '(speaking in foreign language)',
]
const TRANSCRIPT_PLACEHOLDER_PATTERN =
  /(?:>>\s*)?\[(?:BLANK_AUDIO|INAUDIBLE)\]|\(speaking in foreign language\)/gi

/** The words alone: every transcript passes through here before it is shown, stored, styled or pasted. */
export function sanitizeTranscriptText(text: string | null | undefined): string {
  if (!text) return ''
  const lines = text.replace(/\r\n?/g, '\n')
  // Other spellings are replaced only beside an exact marker: alone they may be what somebody said.
  const hasMarker = IGNORED_TRANSCRIPT_MARKERS.some((marker) => lines.includes(marker))
  return (hasMarker ? lines.replace(TRANSCRIPT_PLACEHOLDER_PATTERN, ' ') : lines)
    .replace(/[^\S\n]+/g, ' ')
    .replace(/ ?\n ?/g, '\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim()
}
