// Notes of each test whether somebody spoke in it. Speech is recognised in real time, so that a machine which is busy
// elsewhere may swallow a word: `scripts/test.sh` tries these tests once more, and no others.

import { beforeEach } from 'vitest'
import { listenForSound } from './desktop'

declare module 'vitest' {
  interface TaskMeta {
    spoken?: boolean
  }
}

beforeEach(({ task }) =>
  listenForSound(() => {
    task.meta.spoken = true
  }),
)
