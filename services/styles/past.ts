import { DAY_MS } from '../../shared/durations'
import { templates } from './catalogue'
import type { StyleStore } from './store'

/** What somebody has made of their styles in the months before today. */
export function seedStyles(userId: string, styles: StyleStore, now: number): void {
  const daysAgo = (days: number) => new Date(now - days * DAY_MS).toISOString()
  const { uid, ...clientEmail } = templates[0]!
  styles.create(userId, { ...clientEmail, source: 'library', copiedFromToneUid: uid }, daysAgo(61))
  const promptDescription =
    'Short paragraphs for my team: what is done, what comes next, and what I need from them.'
  styles.create(userId, { label: 'Weekly update', promptDescription }, daysAgo(12))
  styles.suggestApps(userId, 'linux', [
    { packageId: 'org.gnome.Geary', appLabel: 'Geary' },
    { packageId: 'com.mattermost.desktop', appLabel: 'Mattermost' },
    { packageId: 'libreoffice-writer', appLabel: 'LibreOffice Writer' },
  ])
}
