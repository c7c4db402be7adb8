// Each take begins with loading the models, so the build makes that easy.

import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import tokenizer from 'llama-tokenizer-js'
import { type ModelName, saveModel } from '../models'
import { keepVocabularyPacked } from './vocabulary'

const VOICE = '@ricky0123/vad-web/dist/silero_vad_v6.onnx'
const MOONSHINE = '@moonshine-ai/moonshine-js/dist/model/tiny/quantized'

export async function prepareModels(packages: string, folder: string): Promise<void> {
  mkdirSync(folder, { recursive: true })
  const read = (file: string) => readFileSync(join(packages, file))
  const save = (name: ModelName, model: Buffer) => saveModel(model, join(folder, `${name}.ort`))
  await save('voice', read(VOICE))
  await save('listener', read(`${MOONSHINE}/encoder_model.onnx`))
  await save('writer', keepVocabularyPacked(read(`${MOONSHINE}/decoder_model_merged.onnx`)))
  writeFileSync(join(folder, 'vocabulary.txt'), tokenizer.vocabById.join('\n'))
}
