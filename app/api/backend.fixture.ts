import type { ApiFetch } from '../../shared/backend/request'

/** A backend that says the same to every request, for tests. */
export const reply =
  (status: number, body: unknown = {}): ApiFetch =>
  async () =>
    new Response(typeof body === 'string' ? body : JSON.stringify(body), { status })

export const replyData = (data: unknown): ApiFetch => reply(200, { data })
