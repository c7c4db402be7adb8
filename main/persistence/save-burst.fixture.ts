// Saves takes as fast as it can and says after each that it is stored. Ended by the test, in the middle of it.

import { writeSync } from 'node:fs'
import { createPersistence } from '.'

const encryption = {
  isAvailable: () => false,
  onAvailable: () => () => {},
  encrypt: (text: string) => Buffer.from(text),
  decrypt: (bytes: Uint8Array) => Buffer.from(bytes).toString(),
}
const { history } = createPersistence({ folder: process.argv[2]!, encryption, clock: Date })

/** The test may be slower to read than this is to save, and the pipe is full then. */
function tell(line: string): void {
  for (;;) {
    try {
      writeSync(1, line)
      return
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EAGAIN') throw error
    }
  }
}

for (let i = 0; ; i++) {
  history.saveHistoryRecord({
    uid: `take-${i}`,
    userId: 'local',
    sourceType: 'transcript',
    rawTranscript: 'a sentence of some length '.repeat(40),
    rawWordCount: 200,
    rawWPM: 120,
    processedWordCount: 200,
    processedWPM: 120,
    appName: 'Editor',
    packageId: '',
    platform: 'linux',
    durationSeconds: 100,
    processedTexts: [],
    createdAt: new Date().toISOString(),
    synced: false,
  })
  tell(`${i}\n`)
}
