import { expect, it } from 'vitest'
import Database from '../../shared/sqlite'
import { createLedger } from './ledger'

it('renews the free talk time every Monday', () => {
  let now = Date.parse('2026-05-20T12:00:00Z')
  const ledger = createLedger(new Database(':memory:'), () => now)
  const words = { job: 'dictation', mode: 'everyday', app: 'Notes', words: 500 } as const
  ledger.charge('ada', words)
  now = Date.parse('2026-05-24T23:59:00Z')
  expect(ledger.wallet('ada').daily).toBe(1500)
  now = Date.parse('2026-05-25T00:00:00Z')
  expect(ledger.wallet('ada').daily).toBe(2000)
})
