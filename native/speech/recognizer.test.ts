import { expect, it } from 'vitest'
import { readVocabulary } from './models'
import { createRecognizer } from './recognizer'
import { FRAME } from './voice'

const piece = (word: string) => readVocabulary().indexOf(`▁${word}`)

/** Each frame passes for a voice as likely as this says. Gives the text in the end, and whatever was written until then. */
async function hear(voices: number[]) {
  const written: string[] = []
  const recognizer = createRecognizer(
    Promise.resolve({
      hearVoice: async ([voice = 0]) => voice,
      async write(_, { isDraft } = {}) {
        written.push(isDraft ? 'maybe' : 'sure')
        return [piece(written.at(-1)!)]
      },
    }),
    {
      onText() {},
      onError(error) {
        throw error
      },
    },
  )
  for (const voice of voices) {
    recognizer.push(new Float32Array(FRAME).fill(voice))
    await new Promise(setImmediate)
  }
  return { text: await recognizer.finish(), written }
}

const silence = Array<number>(11).fill(0)

it.each([
  ['looks at the last words again when the key comes up while they sound', 125, 0.9, [], ['maybe', 'sure']],
  ['has nothing left to write after a silence', 60, 0.9, silence, ['sure']],
  ['writes a short word that hardly passes for a voice', 4, 0.6, silence, ['sure']],
  ['writes nothing for a key', 3, 0.6, silence, []],
])('%s', async (_, frames, voice, after, written) => {
  const spoken = Array<number>(frames).fill(voice)
  expect(await hear([...silence, ...spoken, ...after])).toEqual({ text: written.at(-1) ?? '', written })
})
