import type { Organizations } from './account/organizations'
import type { Content } from './content/routes'
import type { Ledger } from './credits/ledger'
import type { Fault, Faults } from './http/faults'
import { type Answer, type Call, json, type Routes, refuse, text } from './http/routes'
import type { SpeechService } from './speech/service'

interface ControlOptions {
  faults: Faults
  speech: SpeechService
  ledger: Ledger
  organizations: Organizations
  content: Content
  idOf(email: string): string | undefined
}

/** For tests and demonstrations: break a route, or set what an account has left. */
export function controlRoutes(options: ControlOptions): Routes<Call> {
  const { faults, speech, ledger, organizations, content, idOf } = options
  /** A page in somebody's browser can reach this port too, and must not be able to steer it. */
  const notFromPages =
    (act: (call: Call) => Answer) =>
    (call: Call): Answer =>
      call.headers.origin ? refuse(403, 'Not for web pages.') : act(call)

  return {
    'POST /control/faults': notFromPages(({ body }) => {
      if (!text(body.path)) return refuse(400, 'Name the path to break.')
      faults.add(body as unknown as Fault)
      return json({ ok: true })
    }),
    'POST /control/speech': notFromPages(({ body }) => {
      speech.setFaults(body)
      return json({ ok: true })
    }),
    'DELETE /control/faults': notFromPages(() => {
      faults.clear()
      speech.setFaults({})
      return json({ ok: true })
    }),
    'POST /control/content': notFromPages(({ body }) => {
      content.publish(text(body.path), body.file)
      return json({ ok: true })
    }),
    'POST /control/credits': notFromPages(({ body: { email, ...pools } }) => {
      const id = idOf(text(email))
      if (!id) return refuse(404, 'There is no such account.')
      ledger.change(id, pools)
      return json({ ok: true })
    }),
    'POST /control/organization': notFromPages(({ body: { email, name, members } }) => {
      const id = idOf(text(email))
      if (!id) return refuse(404, 'There is no such account.')
      organizations.own(id, text(name), Number(members))
      return json({ ok: true })
    }),
  }
}
