import { execFileSync } from 'node:child_process'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { startVirtualDesktop, type VirtualDesktop } from './desktop'

let desktop: VirtualDesktop
beforeAll(async () => {
  desktop = await startVirtualDesktop()
})
afterAll(() => desktop.close())

it('hears through its microphone what is spoken to it', async () => {
  const heard = desktop.start('parec', [
    '--device=mic',
    '--latency-msec=30',
    '--rate=16000',
    '--channels=1',
    '--format=s16le',
  ])
  const chunks: Buffer[] = []
  heard.stdout?.on('data', (chunk) => chunks.push(chunk))
  await desktop.say('hello world this is a test')
  heard.kill()
  const sound = Buffer.concat(chunks)
  let peak = 0
  for (let at = 0; at + 1 < sound.length; at += 2) peak = Math.max(peak, Math.abs(sound.readInt16LE(at)))
  expect(peak).toBeGreaterThan(3000)
})

it('keeps secrets in its keychain', () => {
  const script = `
    imports.gi.versions.Secret = '1'
    const { Secret } = imports.gi
    const schema = new Secret.Schema('test', Secret.SchemaFlags.NONE, { name: Secret.SchemaAttributeType.STRING })
    Secret.password_store_sync(schema, { name: 'a' }, null, 'test', 'kept', null)
    print(Secret.password_lookup_sync(schema, { name: 'a' }, null))`
  expect(execFileSync('gjs', ['-c', script], { env: desktop.env }).toString().trim()).toBe('kept')
})
