import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, it } from 'vitest'

it('leaves nothing on the computer by which anybody could count it', async () => {
  const home = mkdtempSync(join(tmpdir(), 'wembrix-'))
  const program = spawn(process.execPath, [join(import.meta.dirname, '../../out/services/recognizer.js')], {
    env: { HOME: home },
    stdio: ['pipe', 'pipe', 'inherit'],
  })
  let heard = ''
  program.stdout.on('data', (text) => (heard += text))
  program.stdin.write('{ "type": "start-stream" }\n{ "type": "stop-stream" }\n')
  // It answers when it has loaded everything.
  await expect.poll(() => heard).toContain('No speech detected')
  program.stdin.end()
  await once(program, 'exit')
  expect(readdirSync(home)).toEqual([])
  rmSync(home, { recursive: true })
})
