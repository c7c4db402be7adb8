import type { Endpoint } from './endpoint'
import { appApi } from './groups/app'
import { dbApi } from './groups/db'
import { authApi, widgetApi } from './groups/desktop'
import {
  dictationApi,
  dictationRuntimeApi,
  dictionaryCorrectionApi,
  rescueStoreApi,
} from './groups/dictation'
import { localTranscriptionApi } from './groups/local-transcription'
import { windowApi } from './groups/window'
import { createMethods } from './methods'

/** Everything that the page can ask of the core. The page gets the methods, never the line under them. */
export function createConveyor(endpoint: Endpoint) {
  const methods = createMethods(endpoint)
  return {
    app: appApi(methods),
    db: dbApi(methods),
    window: windowApi(methods),
    widget: widgetApi(methods),
    auth: authApi(methods),
    localTranscription: localTranscriptionApi(methods),
    dictionaryCorrection: dictionaryCorrectionApi(methods),
    dictation: dictationApi(methods),
    dictationRuntime: dictationRuntimeApi(methods),
    rescueStore: rescueStoreApi(methods),
  }
}
export type Conveyor = ReturnType<typeof createConveyor>
