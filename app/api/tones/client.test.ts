// @vitest-environment happy-dom
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { playCore } from '../../page.fixture'
import { reply, replyData } from '../backend.fixture'
import * as tones from './client'

describe('style writers', () => {
  const deleteToneUsage = vi.fn(async () => {})
  beforeEach(() => playCore({ db: { deleteToneUsage } }))

  it.each([
    [
      'a rejected prompt',
      () => tones.createTone(reply(400, { message: 'Too vague' }), {} as never),
      { name: 'TonePromptValidationError', message: 'Too vague' },
    ],
    [
      'a failed save',
      () => tones.updateTone(reply(500, { error: 'Down' }), 'a', {} as never),
      { name: 'Error', message: 'Down' },
    ],
    [
      'a taken name',
      () => tones.unarchiveTone(reply(409, { message: 'Taken' }), 'a'),
      { name: 'UserFacingError', message: tones.DUPLICATE_LABEL_FALLBACK },
    ],
    [
      'a style in use',
      () => tones.archiveTone(reply(409), 'a'),
      { message: 'Failed to move style to templates.' },
    ],
    [
      'a missing style',
      () => tones.deleteTone(reply(404, { error: 'Gone', message: 'x' }), 'a'),
      { statusCode: 404, message: 'Gone' },
    ],
    [
      'half a link',
      () => tones.shareTone(replyData({ shareId: 's' }), 'a'),
      { message: 'Failed to create a share link for this style.' },
    ],
  ])('say what is wrong with %s', async (_, write, error) => {
    await expect(write()).rejects.toMatchObject(error)
  })

  it('forget the use of a style in an application that it left', async () => {
    await tones.deleteInstalledApp(replyData({ owner: 'ab'.repeat(12), packageId: 'p', toneUid: 't' }), 'x/y')
    await tones.deleteInstalledApp(replyData({ packageId: 'p', toneUid: 't' }), 'x')
    deleteToneUsage.mockRejectedValueOnce(new Error('disk full'))
    const full = tones.deleteInstalledApp(replyData({ owner: 'user_a', packageId: 'p', toneUid: 't' }), 'x')
    expect(await full).toBe(true)
    expect(deleteToneUsage.mock.calls).toEqual([
      [{ userUid: `user_${'ab'.repeat(12)}`, packageId: 'p', toneUid: 't' }],
      [{ userUid: 'user_a', packageId: 'p', toneUid: 't' }],
    ])
  })
})
