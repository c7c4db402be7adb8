import { type Answer, ok, type Routes, refuse, type SignedInCall, text } from '../http/routes'
import { sameName } from '../names'
import { categories, type StyleText, templates } from './catalogue'
import type { Style, StyleStore } from './store'

const MAX_PROMPT_LENGTH = 2000
const MIN_PROMPT_WORDS = 2

const listItem = ({ uid, label, promptDescription, templateId, copiedFromToneUid }: Style) => ({
  uid,
  label,
  promptDescription,
  promptKeywords: [],
  templateId,
  copiedFromToneUid,
})

const card = ({ archived: _, userId: createdBy, promptDescription, ...style }: Style) => ({
  ...style,
  createdBy,
  description: promptDescription,
  promptDescription,
})

const taken = (label: string): Answer => refuse(409, `You already have a style called ${label}.`)

const notFound = (): Answer => refuse(404, 'This style no longer exists.')

/** The style as it would be saved, or why it can't be. */
function readStyle(body: Record<string, unknown>): StyleText | Answer {
  const style = { label: text(body.label), promptDescription: text(body.promptDescription) }
  if (style.label === '') return refuse(400, 'Give the style a name.')
  if (style.promptDescription.length > MAX_PROMPT_LENGTH)
    return refuse(400, `Describe the style in at most ${MAX_PROMPT_LENGTH} characters.`)
  if (style.promptDescription.split(/\s+/).length < MIN_PROMPT_WORDS)
    return refuse(400, 'Describe in a few words how the style should write.')
  return style
}

const isAnswer = (value: StyleText | Answer): value is Answer => 'status' in value

export function styleRoutes(styles: StyleStore, siteUrl: string, nameOf: (id: string) => string): Routes {
  /** A default style and its edited copy may share their name. */
  const isTaken = (
    userId: string,
    label: string,
    { uid = '', copiedFromToneUid = '' }: Partial<Style> = {},
  ) =>
    styles
      .active(userId)
      .some(
        (style) =>
          sameName(style.label, label) &&
          ![uid, copiedFromToneUid].includes(style.uid) &&
          (uid === '' || style.copiedFromToneUid !== uid),
      )

  /** Runs only for a style that is the caller's own. */
  const own =
    (uidOf: (call: SignedInCall) => string, act: (style: Style, call: SignedInCall) => Answer) =>
    (call: SignedInCall): Answer => {
      const style = styles.find(call.account.id, uidOf(call))
      return style ? act(style, call) : notFound()
    }
  const inPath = (call: SignedInCall): string => call.params.uid!
  const inBody = (call: SignedInCall): string => text(call.body.toneUid)

  return {
    'GET /tone/list': ({ account }) => ok(styles.active(account.id).map(listItem)),

    'GET /tone/with-apps': ({ account, query }) => {
      const os = query.get('os')
      const apps = styles.appsOf(account.id).filter((app) => !os || app.platform === os)
      return ok(
        styles.active(account.id).map((style) => ({
          ...card(style),
          apps: apps
            .filter((app) => app.toneUid === style.uid)
            .map(({ uid, platform, packageId, appLabel }) => ({ uid, platform, packageId, appLabel })),
        })),
      )
    },

    'GET /tone/library': ({ query }) => {
      const category = query.get('category')?.toLowerCase()
      return ok(templates.filter(({ tag }) => !category || category === 'all' || tag === category))
    },

    'GET /tone/categories': () => ok(categories),

    'GET /tone/archived': ({ account }) => ok(styles.archived(account.id).map(card)),

    'POST /tone': ({ account, body }) => {
      const style = readStyle(body)
      if (isAnswer(style)) return style
      const copiedFromToneUid = text(body.copiedFromToneUid) || null
      if (isTaken(account.id, style.label, { copiedFromToneUid })) return taken(style.label)
      return ok({ uid: styles.create(account.id, { ...style, copiedFromToneUid }) })
    },

    'PUT /tone/installed-app': own(inBody, (style, { account, body }) => {
      const packageId = text(body.packageId)
      if (packageId === '') return refuse(400, 'Name the app that should use this style.')
      const appLabel = text(body.appLabel) || packageId
      styles.assignApp(account.id, { toneUid: style.uid, platform: text(body.platform), packageId, appLabel })
      return ok({ toneUid: style.uid, packageId })
    }),

    'DELETE /tone/installed-app/:uid': ({ account, params }) => {
      const app = styles.appsOf(account.id).find(({ uid }) => uid === params.uid)
      if (!app) return refuse(404, 'This app is no longer assigned to a style.')
      styles.unassignApp(app.uid)
      return ok({ owner: account.id, packageId: app.packageId, toneUid: app.toneUid })
    },

    'PUT /tone/:uid': own(inPath, (style, { account, body }) => {
      const changed = readStyle(body)
      if (isAnswer(changed)) return changed
      if (isTaken(account.id, changed.label, style)) return taken(changed.label)
      styles.update(style.uid, changed)
      return ok({ uid: style.uid })
    }),

    'DELETE /tone/:uid': own(inPath, (style, { account }) => {
      if (style.source === 'system') return refuse(400, 'A default style can be archived but not deleted.')
      if (styles.appsOf(account.id).some(({ toneUid }) => toneUid === style.uid))
        return refuse(409, 'This style is still assigned to an app.')
      styles.remove(style.uid)
      return ok({ uid: style.uid })
    }),

    'POST /tone/archive': own(inBody, (style) => {
      styles.archive(style.uid, true)
      return ok({ uid: style.uid })
    }),

    'POST /tone/unarchive': own(inBody, (style, { account }) => {
      if (isTaken(account.id, style.label)) return taken(style.label)
      styles.archive(style.uid, false)
      return ok({ uid: style.uid })
    }),

    'POST /tone/from-template': ({ account, body }) => {
      const template = templates.find(({ uid }) => uid === text(body.promptUid))
      if (!template) return refuse(404, 'This template no longer exists.')
      if (isTaken(account.id, template.label)) return taken(template.label)
      const { uid: copiedFromToneUid, ...style } = template
      return ok({ uid: styles.create(account.id, { ...style, source: 'library', copiedFromToneUid }) })
    },

    'POST /tone/revert/:uid': own(inPath, (style, { account }) => {
      const original = styles.find(account.id, style.copiedFromToneUid ?? '')
      if (!original) return refuse(400, 'This style is not a copy of a default style.')
      // One that was put away in the meantime comes back, so that the programs have a style.
      if (original.archived) styles.archive(original.uid, false)
      const reassignedApps = styles.moveApps(style.uid, original.uid)
      styles.remove(style.uid)
      return ok({ reverted: true, deletedCopyUid: style.uid, reassignedApps, original: card(original) })
    }),

    'POST /tone/share': own(inBody, (style) => {
      const shareId = styles.share(style.uid)
      return ok({
        shareId,
        shareUrl: `${siteUrl}/style/${shareId}`,
        toneUid: style.uid,
        label: style.label,
      })
    }),

    'POST /tone/from-share': ({ account, body }) => {
      const shared = styles.shared(text(body.shareId))
      if (!shared) return refuse(404, 'This shared style no longer exists.')
      const { label, promptDescription, tag } = shared
      if (isTaken(account.id, label)) return taken(label)
      const uid = styles.create(account.id, { label, promptDescription, tag })
      return ok({ uid, label, sharedByName: nameOf(shared.userId) || null })
    },

    'POST /user/installed-apps': ({ account, body }) => {
      const apps = (Array.isArray(body.apps) ? body.apps : []).flatMap(
        (app: Record<string, unknown> | null) => {
          const packageId = text(app?.packageId)
          return packageId ? [{ packageId, appLabel: text(app?.appLabel) || packageId }] : []
        },
      )
      styles.suggestApps(account.id, text(body.os), apps)
      return ok({ received: apps.length })
    },
  }
}
