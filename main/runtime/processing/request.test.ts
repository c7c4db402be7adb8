import { expect, it } from 'vitest'
import type { FocusedApp } from '../../ipc/schemas'
import { readTranscriptionReply } from './reply'
import { appNameFromPackageId, buildTranscriptionRequest, type StylingJob } from './request'

const tour = { active: false, toneOverrideId: null, additionalInstructions: null, commandSelectionText: null }
const job: StylingJob = {
  kind: 'dictate',
  text: 'hi',
  toneId: null,
  mode: 'soniox',
  app: null,
  screenContext: null,
  tour,
}
const browser: FocusedApp = {
  name: 'Firefox',
  packageId: 'org.firefox',
  windowTitle: 'Inbox',
  url: 'https://mail.example/',
  platform: 'linux',
  isBrowser: true,
}

it.each([
  [job, { rawTranscript: 'hi', sttSource: 'soniox', type: 'dictate' }],
  [{ ...job, mode: 'macos-speech' }, { sttSource: 'local' }],
  [
    { ...job, uid: 'row' },
    { transcriptionUid: 'row', type: 'dictate' },
  ],
  [
    { ...job, kind: 'voice_command', selection: 'all this', text: 'shorter' },
    { rawTranscript: 'all this', additionalInstructions: 'shorter', type: 'voice_command' },
  ],
  [
    { ...job, kind: 'restyle' },
    { sttSource: 'none', type: 'dictate' },
  ],
  [
    { ...job, kind: 'restyle', toneId: 'chat', uid: 'row' },
    { toneFromFrontend: 'chat', transcriptionUid: 'row', type: 'polish' },
  ],
  [
    { ...job, kind: 'polish', toneId: 'chat' },
    { isSelectedText: true, sttSource: 'none', type: 'polish' },
  ],
] as [StylingJob, object][])('asks for %j', (wanted, fields) => {
  expect(buildTranscriptionRequest(wanted, '')).toMatchObject({
    appName: 'Unknown',
    ...fields,
  })
})

it('describes where the text goes, but not during the tour', () => {
  const mail = { ...job, app: browser }
  expect(buildTranscriptionRequest(mail, 'Dear Ada')).toEqual({
    rawTranscript: 'hi',
    sttSource: 'soniox',
    type: 'dictate',
    appName: 'Firefox',
    appLabel: 'Firefox',
    packageId: 'org.firefox',
    platform: 'linux',
    browserTabDetection: {
      packageId: 'org.firefox',
      url: 'https://mail.example/',
      windowTitle: 'Inbox',
      hostname: null,
    },
    screenContext: 'Dear Ada',
  })
  const inTour = { ...tour, active: true, toneOverrideId: 'chat', additionalInstructions: 'be brief' }
  expect(buildTranscriptionRequest({ ...mail, tour: inTour }, 'Dear Ada')).toEqual({
    rawTranscript: 'hi',
    sttSource: 'soniox',
    type: 'polish',
    appName: 'Wembrix',
    toneFromFrontend: 'chat',
    additionalInstructions: 'be brief',
  })
})

it('makes a name of a package id', () => {
  expect(['org.x.my-notes_app', ' ', null].map(appNameFromPackageId)).toEqual(['My Notes App', '', ''])
})

it('reads the reply from its envelope or without one, and survives anything else', () => {
  const data = { cleanedTranscript: ' Hi. ', tone: 'Mail', uid: 'row', credits: { balance: '3' } }
  const expected = { text: 'Hi.', tone: 'Mail', uid: 'row', balance: null, exhausted: false }
  expect(readTranscriptionReply(JSON.stringify({ data }))).toMatchObject(expected)
  expect(readTranscriptionReply(JSON.stringify(data))).toMatchObject({ text: 'Hi.', uid: 'row' })
  for (const body of ['', 'null', '[]', '{"data":7}', '<html>']) {
    expect(readTranscriptionReply(body)).toMatchObject({ text: null, uid: '' })
  }
  expect(readTranscriptionReply('{"data":{"cleanedTranscript":" "}}').text).toBe('')
})
