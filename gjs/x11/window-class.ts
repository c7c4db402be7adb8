/** What a desktop entry tells of its application. */
interface EntryFacts {
  /** File name of the entry ("org.gnome.TextEditor.desktop"). */
  entry: string
  startupClass: string | null
  executable: string
}

/**
 * The class that the application's windows carry, in small letters. Where the entry doesn't declare it, windows
 * that are open now decide; then the toolkits' own rule: the reversed domain name, or the program's name.
 */
export function windowClass({ entry, startupClass, executable }: EntryFacts, openClasses: string[]): string {
  const id = entry.replace(/\.desktop$/, '')
  const program = executable.split('/').at(-1) ?? ''
  const guess = startupClass || (id.split('.').length > 2 ? id : program) || id

  const names = [guess, id, program].map((name) => name.toLowerCase())
  return openClasses.find((open) => names.includes(open)) ?? guess.toLowerCase()
}
