import { expect, it } from 'vitest'
import type { ApiFetch } from '../backend/request'
import { fetchUsage, parseUsage } from './usage'

const reply =
  (body: string, status = 200): ApiFetch =>
  async () => ({ ok: status < 300, status, json: async () => JSON.parse(body), text: async () => body })

it.each([
  [
    'words left alone stand for credits',
    { remainingWords: 1200 },
    { credits: { totalWordsRemaining: 1200, balance: 0 }, rates: null, billing: null },
  ],
  [
    'a balance may be numeric text',
    { credits: { balance: '250', wordsAvailable: 100 } },
    { credits: { balance: 250, totalWordsRemaining: 250 } },
  ],
  [
    'words left beat the balance',
    { remainingWords: 40, credits: { balance: 250 } },
    { credits: { totalWordsRemaining: 40 } },
  ],
  [
    'a rate of zero voids both rates',
    { rates: { creditsPerMinute: 285, everydayCreditsPerMinute: 0 } },
    { rates: null },
  ],
  [
    'one pool brings the others',
    { billing: { trial: { balance: 50 } } },
    { billing: { trial: { balance: 50 }, daily: { remaining: 0, resetAt: null }, credits: { balance: 0 } } },
  ],
  ['no pool is no billing', { billing: {} }, { billing: null }],
  ['the newer name wins even with zero', { sttHoursUsed: 0, hoursUsed: 3 }, { hoursUsed: 0 }],
  ['the subscription is the plan', { subscription: 'pro', plan: 'free' }, { plan: 'pro' }],
  ['no plan is free', {}, { plan: 'free' }],
])('%s', (_, data, expected) => {
  expect(parseUsage(data)).toMatchObject(expected)
})

it('tells "no usage" from a failure, and from nothing left', async () => {
  const silent = ['null', '<html>', '{"data":{"plan":"pro","credits":null,"remainingWords":null}}']
  for (const body of silent) expect(await fetchUsage(reply(body))).toBeNull()
  expect(await fetchUsage(reply('{"data":{"remainingWords":0}}'))).not.toBeNull()
  await expect(fetchUsage(reply('{}', 401))).rejects.toThrow('Failed to load usage (401).')
})
