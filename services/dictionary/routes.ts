/*
 * Lets an account list, add, change and remove the words it has taught. The handlers check the
 * input and choose the status, while the store decides whether a word clashes and answers null,
 * which becomes a 409.
 */
import { ok, type Routes, refuse, type SignedInCall, text } from '../http/routes'
import type { Dictionary } from './store'

const taken = () => refuse(409, 'This word is already in your dictionary.')

export function dictionaryRoutes(dictionary: Dictionary): Routes {
  // Searches the account's own list, so the uid of another account's word ends in a 404.
  const find = ({ account, params }: SignedInCall) =>
    dictionary.list(account.id).find(({ uid }) => uid === params.uid)

  return {
    'GET /user/dictionary': ({ account }) => ok(dictionary.list(account.id)),

    'POST /user/dictionary': ({ account, body }) => {
      const [from, to] = [text(body.from), text(body.to)]
      if (!from || !to) return refuse(400, 'Send a word and how it is written.')
      const entry = dictionary.create(account.id, { from, to, isVocabulary: body.isVocabulary === true })
      return entry ? ok(entry) : taken()
    },

    'PUT /user/dictionary/:uid': (call) => {
      const entry = find(call)
      if (!entry) return refuse(404, 'There is no such word.')
      const { from, to, isActive } = call.body
      // Spreading an empty text or false adds nothing, so a field that is missing or empty keeps
      // its stored value. Sending just isActive switches a word off without touching its spelling.
      const changes = {
        ...(text(from) && { from: text(from) }),
        ...(text(to) && { to: text(to) }),
        ...(typeof isActive === 'boolean' && { isActive }),
      }
      const changed = dictionary.update(call.account.id, entry, changes)
      return changed ? ok(changed) : taken()
    },

    'DELETE /user/dictionary/:uid': ({ account, params, query }) =>
      dictionary.remove(account.id, params.uid!)
        ? ok({ uid: params.uid, alsoDeleted: query.get('alsoNotes') === 'true' })
        : refuse(404, 'There is no such word.'),
  }
}
