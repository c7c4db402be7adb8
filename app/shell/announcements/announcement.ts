// What the maker has to say to everybody: one small file on the content host. A file with one wrong field says nothing.

import { asRecord, type Fields } from '../../../shared/backend/read'
import { isWebAddress } from '../../api/web-address'
import { isMainNavKey, type MainNavKey } from '../../navigation/navigation'

const ANNOUNCEMENT_COMMANDS = ['dismiss', 'dismiss-persistent', 'restart-to-update'] as const
type AnnouncementCommand = (typeof ANNOUNCEMENT_COMMANDS)[number]

export interface AnnouncementAction {
  label: string
  href?: string
  command?: AnnouncementCommand
  variant?: 'primary' | 'secondary'
}

export interface Announcement {
  id: string
  tag?: string
  title: string
  body: string
  imageUrl?: string
  videoUrl?: string
  actions?: AnnouncementAction[]
  persistent?: boolean
  allowDuringFirstRun?: boolean
}

type AnnouncementLink = { page: MainNavKey } | { url: string }

export function parseAnnouncementHref(href: string): AnnouncementLink | null {
  const target = href.trim()
  if (target.startsWith('app://')) {
    const page = target.slice('app://'.length).replace(/\/+$/, '')
    return isMainNavKey(page) ? { page } : null
  }
  return /^https?:/i.test(target) && URL.canParse(target) ? { url: target } : null
}

const isFilled = (value: unknown): boolean => typeof value === 'string' && value !== ''
const isFlag = (value: unknown): boolean => typeof value === 'boolean'
const isMedia = (value: unknown): boolean =>
  typeof value === 'string' && (value.startsWith('https://') || value.startsWith('/'))
const absentOr = (value: unknown, test: (value: unknown) => boolean): boolean =>
  value === undefined || test(value)

function isAction(value: unknown): boolean {
  const action = asRecord(value)
  if (!action || !isFilled(action.label)) return false
  const { href, command, variant } = action
  const hasLink = href !== undefined
  if (hasLink === (command !== undefined)) return false
  return (
    absentOr(href, (link) => typeof link === 'string' && parseAnnouncementHref(link) !== null) &&
    absentOr(command, (word) => ANNOUNCEMENT_COMMANDS.includes(word as AnnouncementCommand)) &&
    absentOr(variant, (look) => look === 'primary' || look === 'secondary')
  )
}

const isActions = (value: unknown): boolean =>
  Array.isArray(value) && value.length <= 2 && value.every(isAction)

/** A persistent announcement must have a way out besides the restart. */
const hasWayOut = ({ persistent, actions }: Fields): boolean =>
  !persistent ||
  !Array.isArray(actions) ||
  actions.length === 0 ||
  actions.some(({ command }) => command !== 'restart-to-update')

export function parseAnnouncement(value: unknown): Announcement | null {
  const file = asRecord(value)
  const isValid =
    file &&
    [file.id, file.title, file.body].every(isFilled) &&
    absentOr(file.tag, isFilled) &&
    absentOr(file.imageUrl, isMedia) &&
    absentOr(file.videoUrl, isMedia) &&
    absentOr(file.actions, isActions) &&
    absentOr(file.persistent, isFlag) &&
    absentOr(file.allowDuringFirstRun, isFlag) &&
    hasWayOut(file)
  return isValid ? (file as unknown as Announcement) : null
}

/**
 * Reads the announcement; null when there is none or it can't be had. The request carries neither the session nor
 * anything else of the user.
 */
export async function fetchAnnouncement(address: string): Promise<Announcement | null> {
  if (!isWebAddress(address)) return null
  try {
    const response = await fetch(address, { cache: 'no-store' })
    return response.ok ? parseAnnouncement(await response.json()) : null
  } catch {
    return null
  }
}

/** Finds the id of a video in an address of the video service; null when there is none. */
export function youtubeVideoId(address: string): string | null {
  if (!URL.canParse(address)) return null
  const { hostname, pathname, searchParams } = new URL(address)
  const host = hostname.replace(/^www\./, '')
  let id: string | null | undefined = null
  if (host === 'youtu.be') id = pathname.slice(1)
  else if (host.endsWith('youtube.com') || host.endsWith('youtube-nocookie.com')) {
    id = searchParams.get('v') ?? /^\/(?:embed|shorts|v)\/([^/]*)/.exec(pathname)?.[1]
  }
  return id && /^[\w-]{6,}$/.test(id) ? id : null
}
