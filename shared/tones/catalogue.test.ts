import { expect, it } from 'vitest'
import type { ApiFetch } from '../backend/request'
import { fetchToneList, resolveToneForApp } from './catalogue'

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
  expect(await fetchToneList(reply({ data }, false))).toEqual([])
  await expect(fetchToneList(reply({ data: {} }))).rejects.toThrow()
})

it('finds the style of an application', () => {
  const tones = [
    { uid: 'none', label: 'No apps' },
    { uid: 'mail', label: 'Mail', description: 'Polite', apps: [{ packageId: ' Org.Mail ' }, {}] },
    { uid: 'chat', label: 'Chat', apps: [{ packageId: 'org.mail', appLabel: 'Mail' }] },
  ]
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
