// Tells a voice from everything else that a microphone hears, by a small model that was made for it.

import { Tensor } from 'onnxruntime-node'
import { loadModel } from './models'

/** The model hears so many samples at a time, 32 ms, and looks back at the last of those before them. */
export const FRAME = 512
const OVERLAP = 64

/** How likely somebody speaks in this frame, from 0 to 1, as the next one of its stream. */
export type HearVoice = (frame: Float32Array) => Promise<number>

export async function loadVoiceDetector(): Promise<HearVoice> {
  const model = await loadModel('voice')
  const rate = new Tensor('int64', [16_000n])
  const input = new Float32Array(OVERLAP + FRAME)
  let state = new Tensor('float32', new Float32Array(2 * 128), [2, 1, 128])

  return async (frame) => {
    input.copyWithin(0, FRAME)
    input.set(frame, OVERLAP)
    const heard = await model.run({ input: new Tensor('float32', input, [1, input.length]), state, sr: rate })
    state = heard.stateN as typeof state
    return (heard.output!.data as Float32Array)[0]!
  }
}
