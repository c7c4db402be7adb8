/*
 * Checks that picture addresses resolve to files below the root and all else answers 404. A plain
 * ".." stops at the host, so "icons/../build/icon.png" stays below "icons"; a host of ".." leaves
 * the root.
 */
import { expect, test } from 'vitest'
import { createResourceAnswers } from './resources'

test.each([
  ['res://icons/icon.svg', { file: '/app/resources/icons/icon.svg' }],
  ['res://icons/a%20b%23.svg', { file: '/app/resources/icons/a b#.svg' }],
  ['res://icons/../build/icon.png', { file: '/app/resources/icons/build/icon.png' }],
  ['res://../x', 404],
  ['res://icons/..%2f..%2fx', 404],
  ['res://icons/%2e%2e%2f%2e%2e%2fresources-old/x', 404],
  ['res://icons/%zz', 404],
  ['not an address', 404],
])('%s answers %j', (url, expected) => {
  const notFound = { status: 404, body: 'Resource not found' }
  expect(createResourceAnswers('/app/resources')(url)).toEqual(expected === 404 ? notFound : expected)
})
