/*
 * Checks which edits may be saved and in what order the writes go out. The first group calls the
 * pure functions on made-up styles. The second runs `createToneWrites` over fake requests that log
 * their steps in `done`, and setting `failing` to one such step makes that request throw.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import type { ToneWithApps } from '../../../../shared/tones/catalogue'
import { findProblem, isToneDirty, storedEdit, type ToneEdit } from './tone-edit'
import { createToneWrites } from './tone-writes'

/**
 * The uid differs from the package name because assigning goes by the key, `linux:mail`, and
 * unassigning by the uid, `mail-1`.
 */
const app = (packageId: string) => ({
  uid: `${packageId}-1`,
  platform: 'linux' as const,
  packageId,
  appLabel: packageId,
})
const tone = (fields: Partial<ToneWithApps>): ToneWithApps => ({
  uid: 'mine',
  label: 'Mine',
  description: 'Be kind',
  source: 'custom',
  createdBy: 'ada',
  tag: null,
  templateId: null,
  copiedFromToneUid: null,
  createdAt: null,
  updatedAt: null,
  apps: [],
  ...fields,
})
const edit = (of: ToneWithApps, changes: Partial<ToneEdit>): ToneEdit => ({ ...storedEdit(of), ...changes })

describe('what speaks against saving', () => {
  const original = tone({ uid: 'neutral', label: 'Neutral', source: 'system' })
  const copy = tone({ uid: 'copy', label: 'Neutral', copiedFromToneUid: 'neutral' })
  const other = tone({ uid: 'other', label: ' Friendly ' })
  const all = [original, copy, other]

  // The last three rows turn on `rivals`. New text on the default style would create another copy,
  // so the existing copy's name blocks it; a change of applications alone creates none, so the
  // shared name passes. The copy itself may always keep its original's name.
  it.each([
    ['a blank name', copy, { label: ' ' }, 'Give this style a name.'],
    ['a long name', copy, { label: 'x'.repeat(46) }, 'Style names can be up to 45 characters.'],
    ['the name of another', copy, { label: 'friendly' }, 'You already have a style with that name.'],
    ['a blank prompt', copy, { prompt: '\n' }, 'Add a prompt so Wembrix knows how to write.'],
    ['a second copy of a name', original, { prompt: 'Be short' }, 'You already have a style with that name.'],
    ['nothing about a copy that shares its name', copy, { prompt: 'Be short' }, null],
    ['nothing about the applications of its original', original, { appKeys: ['linux:mail'] }, null],
  ])('is %s', (_, of, changes, problem) => {
    expect(findProblem(of, edit(of, changes), all)).toBe(problem)
  })

  it('is nothing when a style came by a link with a name that is too long', () => {
    const shared = tone({ label: 'long name '.repeat(23) })
    expect(findProblem(shared, edit(shared, { appKeys: ['linux:mail'] }), all)).toBeNull()
    expect(isToneDirty(shared, storedEdit(shared))).toBe(false)
    // What can be typed of both names is the same.
    const alike = tone({ uid: 'alike', label: `${shared.label}too` })
    // Both names are cut to the same 44 characters for editing: 45 are taken, and the trim drops a
    // trailing space. The untouched name is compared whole, though, so the two still differ.
    expect(findProblem(shared, edit(shared, { prompt: 'Be short' }), [alike])).toBeNull()
  })

  it('never is white space, which changes nothing', () => {
    expect(isToneDirty(other, edit(other, { label: 'Friendly', prompt: ' Be kind' }))).toBe(false)
  })
})

describe('saving a style', () => {
  const done: string[] = []
  const write =
    (name: string) =>
    async (what: unknown): Promise<never> => {
      const { packageId } = (what ?? {}) as { packageId?: string }
      // Gives `assign mail` for an object with a package, `unassign old-1` for a bare uid, and
      // just `update` or `create` for other objects.
      const step = `${name} ${packageId ?? (typeof what === 'string' ? what : '')}`.trim()
      // Throws before logging, so `done` holds only the requests that succeeded.
      if (step === failing) throw new Error('refused')
      done.push(step)
      return 'new' as never
    }
  let failing = ''
  const capture = vi.fn()
  const writes = createToneWrites({
    create: write('create'),
    update: write('update'),
    remove: write('remove'),
    revert: write('revert'),
    archive: write('archive'),
    assignApp: write('assign'),
    unassignApp: write('unassign'),
    // Packages outside this list, such as `gone`, count as not installed and are skipped when
    // assigning.
    installedApps: async () => ['mail', 'chat', 'notes'].map((name) => ({ ...app(name), iconDataUrl: null })),
    reload: () => write('reload')(null),
    capture,
  })
  beforeEach(() => {
    // Emptied in place, since the fakes keep pushing to this same array.
    done.length = 0
    failing = ''
    capture.mockClear()
  })

  it('stops where a request fails, and keeps what was written', async () => {
    const mine = tone({ apps: [app('old')] })
    const appKeys = ['linux:mail', 'linux:gone', 'linux:chat', 'linux:notes']
    failing = 'assign chat'
    await expect(writes.save(mine, edit(mine, { label: 'Ours', appKeys }))).rejects.toThrow('refused')
    // `gone` was skipped without an error; after `chat` failed, neither the unassigning nor the
    // reload was reached.
    expect(done).toEqual(['update', 'assign mail'])
    failing = ''
    done.length = 0
    await writes.save(mine, edit(mine, { appKeys }))
    // `mine` still lists only `old`, so the second save assigns `mail` again. Additions come
    // before removals.
    expect(done).toEqual(['assign mail', 'assign chat', 'assign notes', 'unassign old-1', 'reload'])
  })

  it('changes no name that nobody has touched, however long', async () => {
    const shared = tone({ label: 'long name '.repeat(23) })
    await writes.save(shared, edit(shared, { prompt: 'Be short' }))
    expect(capture).toHaveBeenCalledWith(
      'object_updated',
      expect.objectContaining({ object_label: shared.label.trim(), changed_fields: ['prompt'] }),
    )
  })

  it('gives the applications of a default style to its edited copy, which is edited from then on', async () => {
    const neutral = tone({ uid: 'neutral', source: 'system', apps: [app('mail'), app('gone'), app('chat')] })
    const onCopied = vi.fn(() => void done.push('go on'))
    await writes.save(neutral, edit(neutral, { prompt: 'Be short' }), onCopied)
    // The reload comes before the callback, so the list already shows the copy when editing moves
    // to it.
    expect(done).toEqual(['create', 'assign mail', 'assign chat', 'reload', 'go on'])
    expect(onCopied).toHaveBeenCalledWith('new')

    failing = 'assign chat'
    await expect(writes.save(neutral, edit(neutral, { prompt: 'Be short' }), onCopied)).rejects.toThrow()
    expect(onCopied).toHaveBeenCalledTimes(2)
    // The one event is from the first save: a failed assignment still reloads and calls back, but
    // then throws before `object_created` is captured.
    expect(capture).toHaveBeenCalledTimes(1)
  })

  it('takes a style from its applications before it deletes it', async () => {
    const mine = tone({ apps: [app('mail'), app('chat')] })
    await writes.remove(mine, false)
    expect(done).toEqual(['unassign mail-1', 'unassign chat-1', 'remove mine'])
  })
})
