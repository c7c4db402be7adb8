/*
 * Checks the answers to permission requests and the content policy for one made-up set of hosts.
 * Requests go through the handler installed on the memory platform; the policy is compared as
 * text.
 */
import { expect, test } from 'vitest'
import type { PermissionRequest } from '../../platform'
import { createMemoryPlatform } from '../../platform/memory'
import { settings } from '../../shared/build-settings'
import { contentPolicy, installSessionPolicy } from './session-policy'

/**
 * The addresses carry a slash, a path and a leading dot on purpose: the policy must reduce them to
 * origins and to "*.uploads.example.com".
 */
const release = {
  ...settings,
  backendUrl: 'https://api.example.com/',
  speechUrl: 'https://speech.example.com',
  staticContentUrl: 'https://static.example.com/app',
  audioUploadHostSuffix: '.uploads.example.com',
}

// Video alone passes with the microphone denied, since only audio depends on it. A media request
// that names no type counts as audio and is refused. Outside the application's page only
// fullscreen passes, even where the microphone is granted.
test.each([
  [{ permission: 'media', mediaTypes: ['video'] }, 'denied', true],
  [{ permission: 'media', mediaTypes: [] }, 'denied', false],
  [{ permission: 'media', mediaTypes: ['audio', 'video'] }, 'granted', true],
  [{ permission: 'notifications' }, 'denied', true],
  [{ permission: 'media', mediaTypes: ['audio'], fromAppPage: false }, 'granted', false],
  [{ permission: 'fullscreen', fromAppPage: false }, 'granted', true],
] as const)('%j with the microphone %s is answered %s', async (request, microphone, answer) => {
  const platform = createMemoryPlatform()
  platform.state.microphone = microphone
  installSessionPolicy(platform, release)
  // The defaults come first so that a row can override them.
  const asked = { mediaTypes: [], fromAppPage: true, ...request } as unknown as PermissionRequest
  expect(await platform.state.permissionHandler?.(asked)).toBe(answer)
})

test('the page reaches the hosts of this build and no others', () => {
  const policy = contentPolicy(release, { development: false })
  expect(policy).toContain("script-src 'self' 'wasm-unsafe-eval' blob:;")
  expect(policy).toContain("img-src 'self' data: res: https://static.example.com;")
  expect(policy).toMatch(
    /connect-src 'self' https:\/\/api.example.com https:\/\/\*.uploads.example.com .*wss:\/\/speech.example.com https:\/\/speech.example.com/,
  )
  expect(contentPolicy(release, { development: true })).toContain("script-src 'self' 'unsafe-inline'")
})
