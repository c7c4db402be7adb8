import { writeIfNew } from './write-if-new'

interface DesktopEntry {
  name: string
  comment?: string
  command: string[]
  icon?: string
  windowClass?: string
  contentTypes?: string[]
  /** Where menus that are sorted put it. */
  categories?: string[]
  /** Whether the desktop's own menus list it. */
  listed: boolean
}

/** A program argument as the Exec line wants it: quoted, with the characters escaped that mean something there. */
function quote(argument: string): string {
  if (/^[\w@+=:,./-]+$/.test(argument) || /^%[uUfF]$/.test(argument)) return argument
  return `"${argument.replace(/[\\"`$]/g, '\\$&').replaceAll('%', '%%')}"`
}

const list = (values: string[] | undefined) => values?.map((value) => `${value};`).join('')
const escapeValue = (value: string) => value.replaceAll('\\', '\\\\').replaceAll('\n', '\\n')

export function formatDesktopEntry({
  name,
  comment,
  command,
  icon,
  windowClass,
  contentTypes,
  categories,
  listed,
}: DesktopEntry): string {
  const fields: [string, string | undefined][] = [
    ['Type', 'Application'],
    ['Name', name],
    ['Comment', comment],
    ['Exec', command.map(quote).join(' ')],
    ['Icon', icon],
    ['StartupWMClass', windowClass],
    ['MimeType', list(contentTypes)],
    ['Categories', list(categories)],
    ['NoDisplay', listed ? undefined : 'true'],
  ]
  const lines = fields.flatMap(([key, value]) => (value ? [`${key}=${escapeValue(value)}`] : []))
  return `[Desktop Entry]\n${lines.join('\n')}\n`
}

export function writeDesktopEntry(file: string, entry: DesktopEntry): void {
  writeIfNew(file, formatDesktopEntry(entry))
}
