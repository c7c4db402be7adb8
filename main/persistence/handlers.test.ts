import { join } from 'node:path'
import { expect, test } from 'vitest'
import { createRequests } from '../ipc/requests'
import type { RescueRecordSummary } from '../ipc/schemas'
import { createPersistence, createRescueStore, registerDbHandlers, registerRescueStoreHandlers } from '.'
import { createKeychain, takeAt, temporaryFolder } from './testing'

test('a take and its recording stay together when uploads give the take other uids', async () => {
  const folder = temporaryFolder()
  const encryption = createKeychain()
  const persistence = createPersistence({ folder, encryption, clock: Date })
  const rescue = createRescueStore({
    directory: join(folder, 'rescue-recordings'),
    encryption,
    clock: { now: Date.now, setTimeout },
    getUserUid: () => 'user_a',
    onChanged() {},
    onInFlightChanged() {},
    onUnreadableFiles() {},
  })
  const { handle, call } = createRequests()
  registerDbHandlers(handle, persistence)
  registerRescueStoreHandlers(handle, {
    ...persistence,
    getRescueStore: () => rescue,
    async clearPageDatabases() {},
  })

  const audio = new Int16Array(16_000).fill(9000)
  for (const uid of ['local-1', 'local-2']) {
    await call('db-history-save', [takeAt('2025-01-01T00:00:00.000Z', { uid })])
    rescue.save({ audio, reason: 'session_backup', transcriptionUid: uid })
  }
  for (const [oldUid, newUid] of [
    ['local-1', 'account-1'],
    ['account-1', 'account-2'],
  ]) {
    await call('db-history-apply-bulk-sync-remap', [[{ oldUid, newUid }], {}])
  }
  const recorded = async () =>
    ((await call('rescue-store:list', [])) as RescueRecordSummary[])
      .map(({ transcriptionUid }) => transcriptionUid)
      .sort()
  expect(await recorded()).toEqual(['account-2', 'local-2'])
  expect(await call('rescue-store:get', [{ key: 'account-2' }])).toMatchObject({ audio })

  await call('rescue-store:delete', [{ key: 'account-2' }])
  expect(await recorded()).toEqual(['local-2'])
})
