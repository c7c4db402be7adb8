import { readFileSync } from 'node:fs'
import { createQueue } from '../../../shared/queue'
import { DEFAULT_LOCAL_TRANSCRIPTION_MODEL_ID } from '../../../shared/settings/local-models'
import {
  type LocalTranscriptionModel,
  type ModelStatus,
  type TranscriptionMode,
  TranscriptionModeSchema,
} from '../../ipc/schemas'
import { replaceFile } from '../../persistence/replace-file'
import type { OneShotSpeech } from '../device/one-shot'
import type { MacosSpeechService } from '../device/streaming'

interface LocalTranscriptionDeps {
  /** Whether this desktop recognises speech. */
  available: boolean
  preferencesFile: string
  /** For windows alone: takes have one of their own, which no change of mode may end. */
  speech: Pick<MacosSpeechService, 'startStream' | 'streamAudio' | 'stopStream' | 'cancelStream'>
  transcribe: OneShotSpeech['transcribeAudioWithAppleSpeech']
}

/** Holds the running transcription mode, and lets the main window use speech recognition on this device. */
export class LocalTranscriptionService {
  private mode: TranscriptionMode
  private readonly writes = createQueue()

  constructor(private readonly deps: LocalTranscriptionDeps) {
    this.mode = readMode(deps.preferencesFile)
  }

  getMode = (): TranscriptionMode => this.mode

  /** There are no models to load: the system brings its own. */
  getStatus = (): ModelStatus => ({
    cached: false,
    loaded: false,
    mode: this.mode,
    model: DEFAULT_LOCAL_TRANSCRIPTION_MODEL_ID,
    loadedModel: null,
  })

  async setMode(mode: TranscriptionMode): Promise<void> {
    if (mode === 'macos-speech' && !this.deps.available)
      throw new Error('Apple Speech is available on macOS only.')
    const next = mode === 'local' ? 'macos-speech' : mode
    if (next !== this.mode) void this.deps.speech.cancelStream()
    this.mode = next
    this.writePreferences()
  }

  /** There is one model only, whatever was asked for. */
  async setSelectedModel(_model: LocalTranscriptionModel): Promise<void> {
    this.writePreferences()
  }

  async transcribe(audio: Float32Array): Promise<{ text: string }> {
    if (!this.deps.available) throw new Error('On-device transcription is available on macOS only.')
    return { text: await this.deps.transcribe(audio) }
  }

  async startStream(...handlers: Parameters<MacosSpeechService['startStream']>): Promise<void> {
    if (this.mode === 'soniox')
      throw new Error('Streaming is not available for the current transcription mode.')
    await this.deps.speech.startStream(...handlers)
  }

  streamAudio = (audio: Float32Array): Promise<void> => this.deps.speech.streamAudio(audio)

  /** Fails when the end of the text is missing. */
  async stopStream(): Promise<{ text: string }> {
    const { text, error } = await this.deps.speech.stopStream()
    if (error !== null) throw new Error(error)
    return { text }
  }

  cancelStream = (): Promise<void> => this.deps.speech.cancelStream()

  /** Not waited for: the mode holds for this run in any case. */
  private writePreferences(): void {
    const content = JSON.stringify({ mode: this.mode, selectedModel: DEFAULT_LOCAL_TRANSCRIPTION_MODEL_ID })
    void this.writes.run(() => replaceFile(this.deps.preferencesFile, content)).catch(() => {})
  }
}

function readMode(file: string): TranscriptionMode {
  try {
    return TranscriptionModeSchema.parse(JSON.parse(readFileSync(file, 'utf8')).mode)
  } catch {
    return 'soniox'
  }
}
