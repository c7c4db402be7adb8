import { expect, it } from 'vitest'
import { settings } from '../../shared/build-settings'
import { checkSettings } from './settings'

it.each([
  [{}, null],
  [{ backendUrl: 'https://api.example.com' }, null],
  [{ backendUrl: 'http://api.example.com' }, 'backendUrl must begin with https://'],
  [{ analyticsHost: 'http://events.example.com' }, 'analyticsHost must begin with https://'],
  [{ webSiteUrl: 'example.com' }, 'webSiteUrl must begin with https://'],
  [{ speechUrl: undefined }, 'speechUrl is missing'],
  [{ speechURL: 'https://speech.example.com' }, 'speechURL is no setting'],
  [{ analyticsOrigins: 'https://example.com' }, 'analyticsOrigins must be a list'],
])('takes settings only if an installed application can keep to them: %o', (change, fault) => {
  const check = () => checkSettings({ ...settings, ...change })
  if (fault) expect(check).toThrow(fault)
  else expect(check()).toMatchObject(change)
})
