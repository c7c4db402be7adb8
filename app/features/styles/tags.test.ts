/*
 * Checks which badge a style gets, which tags the filter offers, and when a style still counts as
 * an unchanged copy of its template. One template fixture feeds both the tag index and the
 * template index.
 */
import { expect, it } from 'vitest'
import type { ToneWithApps } from '../../../shared/tones/catalogue'
import type { LibraryTone } from '../../api/tones/client'
import { buildLibraryTagIndex, buildToneTagOptions, resolveToneBadge } from './tags'
import { buildLibraryTemplateIndex, isUnmodifiedTemplateCopy } from './templates/template-copy'

const template: LibraryTone = {
  uid: 'template_pitch',
  templateId: 'pitch',
  label: 'Pitch',
  promptDescription: 'Be bold',
  tag: 'Creative',
}
/**
 * The blank tag normalizes to null, so "untagged" never enters the index and a style made from it
 * falls through to "Custom".
 */
const tags = buildLibraryTagIndex([template, { ...template, templateId: 'untagged', tag: ' ' }])

it.each([
  [{ source: 'custom', tag: 'Email drafts' }, 'Email'],
  [{ source: 'system', tag: 'email' }, 'Default'],
  [{ source: 'library', tag: ' ', templateId: 'pitch' }, 'Creative'],
  [{ source: 'library', tag: null, templateId: 'untagged' }, 'Custom'],
  [{ source: 'custom', tag: 'sales' }, 'Sales'],
])('files %j under "%s"', (tone, label) => {
  // The row is spread after templateId: null, so a row that names a template overrides it. The
  // empty colour map affects the style, not the label.
  expect(resolveToneBadge({ templateId: null, ...tone }, tags, new Map()).label).toBe(label)
})

it('offers the tags that there are, categories first', () => {
  // "email" appears twice but must give one option, and the null tag must end up under "Custom".
  const tagged = ['email', null, 'creative', 'email'].map((tag) => ({ source: null, tag, templateId: null }))
  const options = buildToneTagOptions([{ source: 'system', tag: null, templateId: null }, ...tagged], tags)
  expect(options.map(({ label }) => label)).toEqual(['All styles', 'Creative', 'Email', 'Custom', 'Default'])
})

it('knows a template that nobody has changed', () => {
  const templates = buildLibraryTemplateIndex([template])
  // No template has the id "gone", so the match has to come from templateId. The trailing space in
  // the label must not count as a change.
  const copy = { source: 'library', copiedFromToneUid: 'gone', templateId: 'pitch', label: 'Pitch ' }
  const isCopy = (description: string, more = {}) =>
    isUnmodifiedTemplateCopy({ ...copy, description, ...more } as ToneWithApps, templates)
  expect(isCopy('Be bold ')).toBe(true)
  expect([isCopy('be bold'), isCopy('Be bold', { source: 'custom' })]).toEqual([false, false])
})
