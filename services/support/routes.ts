/*
 * Checks what users send to support and passes it to the feedback store under the kind "issue" or
 * "feature", answering with the uid that the store returns. A second set of routes lists both
 * kinds together.
 */
import type { Feedback } from '../feedback/routes'
import { type Call, json, ok, type Routes, refuse, text } from '../http/routes'

const MIN_DESCRIPTION_LENGTH = 20

/**
 * The limit is inclusive: 19 characters are refused, 20 pass.
 */
const isDescribed = (body: Record<string, unknown>) => text(body.description).length >= MIN_DESCRIPTION_LENGTH

export const supportRoutes = ({ keep }: Feedback): Routes => ({
  'POST /report-issues': ({ account, body }) =>
    text(body.issueType) && isDescribed(body)
      ? ok({ uid: keep(account.id, 'issue', body) })
      : refuse(400, 'Name the type of the issue and describe it.'),
  'POST /feature-requests': ({ account, body }) =>
    text(body.area) && text(body.title) && isDescribed(body)
      ? ok({ uid: keep(account.id, 'feature', body) })
      : refuse(400, 'Name the area, give a title and describe the idea.'),
})

/** Shows a test or a demonstration what users have sent. */
export const supportInbox = ({ list }: Feedback): Routes<Call> => ({
  'GET /control/support': () => json(list(['issue', 'feature'])),
})
