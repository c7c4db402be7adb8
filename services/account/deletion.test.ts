import { afterAll, beforeAll, expect, it } from 'vitest'
import { DAY_MS } from '../../shared/durations'
import { createServices, SEED_PASSWORD, type Services, seeds } from '../index'

const { email } = seeds.regular
const mails: string[] = []
let services: Services
let now = Date.now()

beforeAll(async () => {
  services = await createServices({
    port: 0,
    dataFile: ':memory:',
    log: ({ mail }) => mail && mails.push((mail as { subject: string }).subject),
    now: () => now,
  })
})
afterAll(() => services.close())

async function call(path: string, body?: Record<string, unknown>, cookie = '') {
  const response = await fetch(services.url + path, {
    method: body ? 'POST' : 'GET',
    headers: { cookie, 'content-type': 'application/json' },
    body: body && JSON.stringify(body),
  })
  const session = response.headers.getSetCookie().map((each) => each.split(';')[0])
  return {
    status: response.status,
    cookie: session.join('; '),
    ...((await response.json()) as { data: Record<string, unknown> }),
  }
}
const signIn = () => call('/api/auth/sign-in/email', { email, password: SEED_PASSWORD })

async function restore(): Promise<void> {
  now += 200_000
  await call('/account/restore/request', { email })
  expect(await call('/account/restore/confirm', { email, otp: 'wrong' })).toMatchObject({ status: 400 })
  const otp = mails.at(-1)!.split(' ')[0]
  expect(await call('/account/restore/confirm', { email, otp })).toMatchObject({ status: 200 })
}

it('deletes nobody who would lose or leave something without having said so', async () => {
  const { cookie } = await signIn()
  const remove = (acknowledgeForfeiture = false) => call('/account/delete', { acknowledgeForfeiture }, cookie)
  await call('/control/credits', { email, paid: -40 })
  expect(await remove()).toMatchObject({ code: 'OUTSTANDING_DEBT', data: { outstandingDebt: 40 } })
  await call('/control/credits', { email, paid: 570 })
  expect(await remove()).toMatchObject({ code: 'FORFEITURE_ACK_REQUIRED', data: { creditBalance: 570 } })
  await call('/control/organization', { email, name: 'Northwind', members: 3 })
  expect(await remove(true)).toMatchObject({ status: 409, code: 'SOLE_ORG_OWNER' })
  await call('/control/organization', { email, name: 'Northwind', members: 1 })

  expect(await remove(true)).toMatchObject({
    data: {
      restorable: true,
      deletionCycle: 1,
      scheduledDeletionAt: new Date(now + 30 * DAY_MS).toISOString(),
    },
  })
  expect(await remove(true)).toMatchObject({ code: 'ALREADY_PENDING' })
  // The application still has to clear up.
  expect((await call('/usage/', undefined, cookie)).status).toBe(200)
  expect(await signIn()).toMatchObject({ status: 403, code: 'DELETION_SCHEDULED' })
})

it('gives an account back with the right code, but not after the third time', async () => {
  await restore()
  for (const deletionCycle of [2, 3]) {
    const { cookie } = await signIn()
    const { data: info } = await call('/account/deletion-info', undefined, cookie)
    expect(info).toMatchObject({ nextDeletionFinal: deletionCycle === 3, maxCycles: 3 })
    const { data } = await call('/account/delete', { acknowledgeForfeiture: false }, cookie)
    expect(data).toMatchObject({ deletionCycle, restorable: deletionCycle < 3 })
    if (deletionCycle === 2) await restore()
  }
  const sent = mails.length
  await call('/account/restore/request', { email })
  expect(mails).toHaveLength(sent)
})
