/*
 * Serves the history that an account's devices share: a page of takes, a bulk upload and the
 * removal of one take. The handlers translate between the field names of the store and those of
 * the answer, such as at and createdAt, and bring loose input into shape before the store sees it.
 */
import { toBackendUserUid } from '../../shared/account/uid'
import { asList, asRecord } from '../../shared/backend/read'
import { ok, type Routes, refuse, text } from '../http/routes'
import { newUid } from '../names'
import type { HistoryStore, TakeKind } from './store'

const MAX_PAGE = 100
const MAX_BULK = 50
const KINDS: TakeKind[] = ['dictate', 'polish', 'voice_command']

/**
 * A missing, negative, fractional or unreadable number gives the fallback: "-1" and "2.5" both do,
 * while "0" is accepted.
 */
const wholeNumber = (value: string | null, fallback: number): number => {
  const number = Number(value ?? fallback)
  return Number.isInteger(number) && number >= 0 ? number : fallback
}

export function historyRoutes(history: HistoryStore, now: () => number): Routes {
  return {
    'GET /transcription/history': ({ account, query }) => {
      // A limit of 500 is cut to 100 without an error, and the answer names the limit that was
      // used.
      const limit = Math.min(MAX_PAGE, wholeNumber(query.get('limit'), MAX_PAGE))
      const skip = wholeNumber(query.get('skip'), 0)
      const items = history.page(account.id, limit, skip).map(({ results, at, ...take }) => ({
        uid: take.uid,
        userUid: toBackendUserUid(account.id),
        appName: take.appName,
        packageId: take.packageId,
        platform: take.platform,
        type: take.type,
        processesTexts: results.map((result) => ({
          toneName: result.toneName,
          processText: result.processText,
          rawWords: result.rawWords,
          voiceCommand: result.voiceCommand,
          createdAt: result.at,
        })),
        createdAt: at,
      }))
      return ok({ items, total: history.count(account.id), limit, skip })
    },

    'POST /transcription/history/bulk': ({ account, body }) => {
      const items = asList(body.items).map(asRecord)
      // Checked before anything is stored, so a batch of 51 is refused whole.
      if (items.length === 0 || items.length > MAX_BULK) {
        return refuse(400, `Send 1 to ${MAX_BULK} items.`)
      }
      const historyUids = items.map((item) => {
        // The time of arrival, for the take and its results alike; a time sent along is not read.
        const at = new Date(now()).toISOString()
        // An unknown or missing type is stored as a dictation instead of failing the batch.
        const type = KINDS.find((kind) => kind === item?.type) ?? 'dictate'
        const take = {
          uid: newUid('transcription'),
          at,
          appName: text(item?.appName),
          packageId: text(item?.packageId),
          platform: '',
          type,
        }
        const texts = asList(item?.processesTexts).map(asRecord)
        // Each take is stored in a transaction of its own, so an error in a later item does not
        // undo the earlier ones.
        history.keep(
          account.id,
          take,
          texts.map((each) => ({
            toneName: text(each?.toneName),
            processText: text(each?.processText),
            rawWords: text(each?.rawWords) || undefined,
            voiceCommand: text(each?.voiceCommand) || undefined,
            at,
          })),
        )
        return take.uid
      })
      return ok({ historyUids })
    },

    'DELETE /transcription/history/:uid': ({ account, params }) =>
      history.remove(account.id, params.uid!)
        ? ok({ uid: params.uid })
        : refuse(404, 'There is no such take.'),
  }
}
