import { expect, it } from 'vitest'
import type { ApiFetch } from '../backend/request'
import { fetchToneList, fetchTonesWithApps, resolveToneForApp } from './catalogue'
import { isPublicName } from './public-names'

const reply =
  (body: unknown, ok = true): ApiFetch =>
  async () => ({ ok, status: ok ? 200 : 500, json: async () => body, text: async () => '' })

it('keeps the styles that have an id and a name', async () => {
  const data = [{ uid: ' a ', label: ' Mail ' }, { uid: ' ', label: 'x' }, { uid: 'b' }]
  expect(await fetchToneList(reply({ data }))).toEqual([
    {
      id: 'a',
      label: 'Mail',
      description: '',
      promptKeywords: [],
      templateId: null,
      copiedFromToneUid: null,
    },
  ])
})

it('never takes a failure for an empty list', async () => {
  const odd = [{ data: {} }, { data: [null, {}] }, {}, null]
  const failures = [reply({ data: [] }, false), ...odd.map((body) => reply(body))]
  for (const failure of failures) {
    await expect(fetchToneList(failure)).rejects.toThrow('could not be read')
    await expect(fetchTonesWithApps(failure, 'linux')).rejects.toThrow('could not be read')
  }
})

it('finds the style of an application', async () => {
  const data = [
    { uid: 'none', label: 'No apps' },
    { uid: 'mail', label: 'Mail', description: 'Polite', apps: [{ packageId: ' Org.Mail ' }, {}] },
    { uid: 'chat', label: 'Chat', apps: [{ packageId: 'org.mail', appLabel: 'Mail' }] },
  ]
  const tones = await fetchTonesWithApps(reply({ data }), 'linux')
  expect(resolveToneForApp(tones, 'org.mail')).toEqual({
    toneId: 'mail',
    appName: 'this application',
    toneLabel: 'Mail',
    toneDescription: 'Polite',
  })
  expect([resolveToneForApp(tones, ' '), resolveToneForApp(tones, null)].map((tone) => tone.toneId)).toEqual([
    null,
    null,
  ])
})

it('tells the names that the makers gave from those that people wrote', async () => {
  const [then, later] = ['2026-01-01', '2026-01-02']
  const data = [
    { uid: 'a', label: 'Concise', source: 'system' },
    { uid: 'b', label: 'Haiku', source: 'library', createdAt: then, updatedAt: then },
    { uid: 'c', label: 'For Anna', source: 'library', createdAt: then, updatedAt: later },
    { uid: 'd', label: 'To my boss', source: 'custom', createdAt: then, updatedAt: then },
  ]
  await fetchTonesWithApps(reply({ data }), 'linux')
  expect(data.map(({ label }) => label).filter(isPublicName)).toEqual(['Concise', 'Haiku'])
})
