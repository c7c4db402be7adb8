// Runs the built application as it is, and lets a test look into its window: each line of JSON that comes in on the
// third descriptor is a script for the page, and its value goes back.

import { fstatSync } from 'node:fs'
import { Socket } from 'node:net'

const { platform } = await import('../../out/main/index.js')
// An application that started itself again has no test at the other end.
if (fstatSync(3, { throwIfNoEntry: false })?.isSocket()) serve()

function serve() {
  const door = new Socket({ fd: 3, readable: true, writable: true })
  door.on('error', () => {})

  let begun = ''
  door.setEncoding('utf8').on('data', (text) => {
    const lines = (begun + text).split('\n')
    begun = lines.pop()
    for (const line of lines) answer(JSON.parse(line))
  })

  async function answer({ id, script }) {
    const outcome = await evaluate(script).then(
      (value) => ({ value }),
      (error) => ({ error: error.message }),
    )
    door.write(`${JSON.stringify({ id, ...outcome })}\n`)
  }
}

async function evaluate(script) {
  const [window] = platform.windows.all()
  if (!window) throw new Error('There is no window')
  return window.page.evaluate(script)
}
