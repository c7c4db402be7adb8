import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createMemoryPlatform, type MemoryPlatform } from '../../../platform/memory'
import type { MarkedText, TextInsertionResult } from './addon-types'
import { createSelection, type Selection } from './selection'

let platform: MemoryPlatform
let selection: Selection
let read: TextInsertionResult
/** What the program in front does when it is told to copy. */
let onCopy: () => unknown
let marked: MarkedText | null
const refreshPermissions = vi.fn()

function setUp(name: 'linux' | 'win32' = 'linux') {
  platform = createMemoryPlatform({ name, can: { accessibility: name === 'linux' } })
  selection = createSelection({
    platform,
    accessibility: {
      copySelectedText: async () => read,
      readMarkedText: async () => marked,
      postCopyShortcut: () => onCopy() !== false,
    },
    getFrontmostContext: async () => ({ name: ' Editor ' }),
    refreshPermissions,
    runTool: async () => {
      await onCopy()
      return { ok: true, output: '' }
    },
  })
}

beforeEach(async () => {
  vi.useFakeTimers()
  setUp()
  read = { success: false, error: 'FAILED', appBundleId: 'code' }
  onCopy = () => false
  marked = null
  platform.state.clipboard = new Map([['image/png', new Uint8Array([1])]])
})
afterEach(() => void vi.useRealTimers())

async function copy() {
  const result = selection.systemCopySelection()
  await vi.advanceTimersByTimeAsync(1000)
  return result
}
const NOTHING = { success: false, error: 'No text selected' }

it('believes the program, and leaves the clipboard alone then', async () => {
  onCopy = vi.fn()
  read = { success: true, text: ' words ', appBundleId: 'Gedit' }
  expect(await copy()).toEqual({ success: true, text: 'words', packageId: 'Gedit', appName: 'Editor' })
  read = { success: false, error: 'NO_SELECTION' }
  expect(await copy()).toEqual(NOTHING)
  expect(onCopy).not.toHaveBeenCalled()
})

it.each([
  [
    'text',
    () => platform.clipboard.writeText('copied'),
    { success: true, text: 'copied', packageId: 'code', appName: 'Editor' },
  ],
  ['nothing', () => true, NOTHING],
  ['a picture', () => platform.state.clipboard.delete('text/plain'), NOTHING],
  ['no keys', () => false, NOTHING],
])('makes the program copy, and puts a picture back after %s', async (_what, doCopy, result) => {
  onCopy = doCopy
  expect(await copy()).toEqual(result)
  expect([...platform.state.clipboard.keys()]).toEqual(['image/png'])
})

it.each(['const a = 1\n', 'const a = 1'])(
  'takes no line for a selection that an editor copies without one: %j',
  async (line) => {
    onCopy = () => platform.clipboard.writeText(line)
    expect(await copy()).toMatchObject({ text: 'const a = 1' })
    marked = { text: 'selected long ago', mark: 1 }
    expect(await copy()).toEqual(NOTHING)
    marked = { text: line, mark: 2 }
    expect(await copy()).toMatchObject({ text: 'const a = 1' })
  },
)

it('takes a line that an editor marks while it copies for a selection only once the user selects it', async () => {
  marked = { text: 'selected long ago', mark: 1 }
  onCopy = () => {
    marked = { text: 'const a = 1\n', mark: marked!.mark + 1 }
    return platform.clipboard.writeText(marked.text)
  }
  expect(await copy()).toEqual(NOTHING)
  expect(await copy()).toEqual(NOTHING)
  marked = { text: 'const a = 1\n', mark: marked.mark + 1 }
  expect(await copy()).toMatchObject({ text: 'const a = 1' })
  expect(await copy()).toMatchObject({ text: 'const a = 1' })
})

it('leaves a clipboard alone whose owner does not hand out what the user has copied', async () => {
  vi.spyOn(platform.clipboard, 'save').mockRejectedValue(new Error('The clipboard could not be read.'))
  onCopy = vi.fn()
  expect(await copy()).toEqual(NOTHING)
  expect(onCopy).not.toHaveBeenCalled()
  expect([...platform.state.clipboard.keys()]).toEqual(['image/png'])
})

it('takes no folder for a selection where one is copied instead', async () => {
  onCopy = () => platform.clipboard.writeText('/home/me/project')
  expect(await copy()).toMatchObject({ success: true })
  read.appBundleId = 'com.OpenAI.chat'
  expect(await copy()).toEqual(NOTHING)
})

it('tells the windows when the permission is missing', async () => {
  platform.state.accessibility = false
  expect((await copy()).error).toMatch(/^Your desktop's accessibility service doesn't run/)
  expect(refreshPermissions).toHaveBeenCalled()
})

it('copies by a script on Windows', async () => {
  setUp('win32')
  await platform.clipboard.writeText('mine')
  onCopy = () => platform.clipboard.writeText('copied')
  expect(await copy()).toEqual({ success: true, text: 'copied' })
  expect(await platform.clipboard.readText()).toBe('mine')
})
