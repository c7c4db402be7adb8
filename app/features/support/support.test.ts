// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { createSurroundings } from '../../page.fixture'
import { buildOtherDeviceMetadata, buildThisDeviceMetadata, formatDeviceSummary } from './device'
import { getFeatureRequestBlockers } from './feature-request'
import { getReportIssueBlockers } from './issue-report'
import { createReportIssue, useCreateReportIssue } from './send'

/**
 * Only the label and the architecture hold anything once trimmed. The operating system is a single
 * space, which has to count as missing.
 */
const other = { label: 'Laptop', os: ' ', model: '', arch: ' arm64 ', resolution: '' }
/**
 * Has 20 letters after trimming, just enough for a description.
 */
const enough = ` ${'x'.repeat(20)} `
/**
 * Has 19 letters after trimming but 21 characters in all, so a check that forgot to trim would let
 * it pass.
 */
const tooShort = ` ${'x'.repeat(19)} `

it.each([
  [
    { issueType: null, description: tooShort, otherDevice: null },
    ['Pick the issue', 'Tell us a little more'],
  ],
  [{ issueType: 'BUG', description: enough, otherDevice: null }, []],
  [{ issueType: 'BUG', description: enough, otherDevice: other }, ['Add the operating system']],
] as const)('asks for what a report lacks: %j', (values, missing) => {
  // Each expected text need only be a part of its message, but the number of messages and their
  // order must match.
  expect(getReportIssueBlockers(values)).toEqual(missing.map((text) => expect.stringContaining(text)))
})

it('asks for what an idea lacks, in the order of the form', () => {
  // The title has three letters once trimmed and is refused, while 'abcd' below passes with four.
  const blockers = getFeatureRequestBlockers({ area: null, title: ' abc ', description: tooShort })
  expect(blockers.map((text) => text.split(' ')[0])).toEqual(['Pick', 'Add', 'Tell'])
  expect(getFeatureRequestBlockers({ area: 'OTHER', title: 'abcd', description: enough })).toEqual([])
})

it('sums up a device in one line, with what is known of it', () => {
  const device = { platform: 'darwin', arch: 'arm64', osName: 'macOS 14.5', osVersion: '', memoryGb: 8 }
  const known = buildThisDeviceMetadata(' 1.4.0 ', { ...device, cpuModel: 'Apple M2 Pro' })
  const size = `${screen.width}x${screen.height}`
  expect(formatDeviceSummary(known)).toBe(`Apple M2 Pro · macOS 14.5 · ${size} · Wembrix 1.4.0`)
  // Without a version or device info, only what the browser can tell is left: its platform and the
  // screen size.
  expect(formatDeviceSummary(buildThisDeviceMetadata())).toBe(`${navigator.platform} · ${size}`)
  // The trip through JSON drops keys that are undefined. The empty model and resolution must be
  // gone, while the blank operating system stays as an empty text.
  expect(JSON.parse(JSON.stringify(buildOtherDeviceMetadata(other)))).toEqual({
    deviceSource: 'other_device',
    deviceLabel: 'Laptop',
    deviceArch: 'arm64',
    deviceOs: '',
  })
})

// The body 'oops' is not JSON, so the message falls back to the fixed text with the status. The
// 400 brings its own error text, which comes before that fallback.
it.each([
  [200, '{"data":{"uid":"1"}}', null],
  [200, '{}', 'Could not submit issue (HTTP 200)'],
  [500, 'oops', 'Could not submit issue (HTTP 500)'],
  [400, '{"error":"Too long"}', 'Too long'],
])('counts a report as sent only when the backend has it: %i %s', async (status, body, error) => {
  const apiFetch = vi.fn(async () => new Response(body, { status }))
  const sent = createReportIssue(apiFetch, {
    issueType: 'BUG',
    description: enough,
    metadata: { deviceSource: 'this_device' },
  })
  if (error) await expect(sent).rejects.toThrow(error)
  else await expect(sent).resolves.toEqual({ uid: '1' })
})

it('knows in a form that is opened again that its report is still on its way', async () => {
  // Keeps the request open until the test calls `answer`, so the form can be left in the middle of
  // it.
  let answer = (_: Response): void => {}
  const answered = new Promise<Response>((resolve) => (answer = resolve))
  const wrapper = createSurroundings({ apiFetch: () => answered })
  const open = () => renderHook(useCreateReportIssue, { wrapper })
  const first = open()
  const sent = first.result.current.send({
    issueType: 'BUG',
    description: enough,
    metadata: { deviceSource: 'this_device' },
  })
  first.unmount()

  const again = open()
  // The first hook is unmounted and the second has sent nothing, so this can be true only through
  // the state that both share by the one wrapper.
  expect(again.result.current.isSending).toBe(true)
  await act(async () => {
    answer(Response.json({ data: { uid: '1' } }))
    await sent
  })
  await vi.waitFor(() => expect(again.result.current.isSending).toBe(false))
})
