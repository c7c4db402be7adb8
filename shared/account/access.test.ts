/*
 * Pins down how a stored speech preference and a usage record together decide between Pro and
 * Basic. Usage goes through `parseUsage` first, so the tests cover the parser and the access rules
 * as one chain.
 */
import { describe, expect, it } from 'vitest'
import {
  getCloudSttAccess,
  getEverydayModeAccess,
  parseStoredModelPreference,
  resolveDailyRemaining,
  resolveEffectiveSttMode,
  resolveOverdrawnCredits,
  resolveUserSttPreference,
  resolveWalletSecondsPerCredit,
  serializeUserSttPreference,
} from './access'
import { parseUsage } from './usage'

/**
 * A plain number for `paid` is a balance; an object goes in unchanged, so that a case can set
 * overdraft fields.
 */
const pools = (trial: number, paid: number | object, daily: number) =>
  parseUsage({
    billing: {
      trial: { balance: trial },
      credits: typeof paid === 'number' ? { balance: paid } : paid,
      daily: { limit: 2000, remaining: daily },
    },
  })

describe('the stored preference', () => {
  it('reads type, provider and model', () => {
    expect(parseStoredModelPreference(' cloud :SONIOX:a:b ')).toEqual({
      type: 'cloud',
      provider: 'soniox',
      model: 'a:b',
      raw: 'cloud :SONIOX:a:b',
    })
  })
  it('refuses what is incomplete', () => {
    // "Cloud:a:b" fails because the type is case-sensitive, and "cloud: :b" because its provider
    // is empty once trimmed.
    const bad = [
      'Cloud:a:b',
      'other:a:b',
      'cloud:a',
      'cloud::b',
      'cloud: :b',
      'cloud:a:',
      ':a:b',
      '',
      undefined,
    ]
    expect(bad.map(parseStoredModelPreference)).toEqual(bad.map(() => null))
  })
  // "local" is no mode of its own: whatever isn't "soniox" is stored as the Basic model.
  it('survives the way there and back', () => {
    expect(
      ['soniox', 'macos-speech', 'local'].map(
        (mode) => resolveUserSttPreference(serializeUserSttPreference(mode))?.mode,
      ),
    ).toEqual(['soniox', 'macos-speech', 'macos-speech'])
  })
})

// The columns are usage, Pro allowed, Basic allowed and the mode that runs with no stored
// preference. An overdrawn wallet counts as 0, so a trial of 10 still pays for Pro.
it.each([
  ['no usage yet', undefined, true, true, 'soniox'],
  ['nothing left', pools(0, 0, 0), false, false, 'macos-speech'],
  ['the day alone', pools(0, 0, 1), false, true, 'macos-speech'],
  [
    'a trial beside an overdrawn wallet',
    pools(10, { balance: -50, overdrawnBy: 50 }, 0),
    true,
    true,
    'soniox',
  ],
  ['older backends without pools', parseUsage({ credits: { wordsAvailable: 5 } }), true, true, 'soniox'],
])('with %s', (_, usage, pro, basic, mode) => {
  expect(getCloudSttAccess(usage).canUseCloud).toBe(pro)
  expect(getEverydayModeAccess(usage).canUseEveryday).toBe(basic)
  expect(resolveEffectiveSttMode('', usage)).toBe(mode)
})

it('counts the day and the overdraft', () => {
  const day = (daily: object) => resolveDailyRemaining(parseUsage({ billing: { daily } }))
  expect([
    day({ limit: 2000, remaining: 2500 }),
    day({ limit: 0, remaining: 300 }),
    day({ limit: 2000, remaining: -5 }),
  ]).toEqual([2000, 300, 0])
  // An explicit `overdrawnBy` wins even at 0, and a negative `balance` alone is not read as an
  // overdraft.
  expect(
    [{ rawBalance: -120 }, { rawBalance: -120, overdrawnBy: 0 }, { balance: -9 }].map((paid) =>
      resolveOverdrawnCredits(pools(0, paid, 0)),
    ),
  ).toEqual([120, 0, 0])
  expect(resolveWalletSecondsPerCredit(parseUsage({ credits: { balance: 400, talkTimeSeconds: 600 } }))).toBe(
    1.5,
  )
})
