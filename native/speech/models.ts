import { readFileSync } from 'node:fs'
import { InferenceSession } from 'onnxruntime-node'

// Otherwise the library keeps a number for this computer, and reports to its makers what runs on it.
process.env.ORT_DISABLE_TELEMETRY = '1'

/** What hears whether somebody speaks, what listens to the words, and what writes them down. */
export type ModelName = 'voice' | 'listener' | 'writer'

/** Writes a model down in the form in which it loads fastest. */
export async function saveModel(model: Buffer, file: string): Promise<void> {
  await InferenceSession.create(model, {
    // Anything more would be made for this very processor.
    graphOptimizationLevel: 'extended',
    optimizedModelFilePath: file,
  })
}

/** The build puts them beside the packages, in a checkout and in a release. */
const fileOf = (name: string) =>
  new URL(`../../../out/speech/${name}`, import.meta.resolve('onnxruntime-node'))

/** The library goes on reading there, and doesn't see to it that the bytes stay. */
const inUse: Buffer[] = []

export function loadModel(name: ModelName): Promise<InferenceSession> {
  const model = readFileSync(fileOf(`${name}.ort`))
  inUse.push(model)
  return InferenceSession.create(model, {
    // More threads would only wait for one another.
    intraOpNumThreads: 1,
    interOpNumThreads: 1,
    extra: { session: { use_ort_model_bytes_directly: '1', use_ort_model_bytes_for_initializers: '1' } },
  })
}

/** All words and parts of words that the writer knows, each at its number. */
export const readVocabulary = (): string[] => readFileSync(fileOf('vocabulary.txt'), 'utf8').split('\n')
