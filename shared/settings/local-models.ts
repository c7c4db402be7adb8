// What speech on the device can be asked to use.

export const DEFAULT_LOCAL_TRANSCRIPTION_MODEL_ID = '__macos_speech__'

export const LOCAL_TRANSCRIPTION_MODEL_CATALOG = [
  {
    id: DEFAULT_LOCAL_TRANSCRIPTION_MODEL_ID,
    family: 'Built-in',
    label: 'Default',
    size: 'No download',
    description: 'Uses the built-in macOS Speech framework for realtime streaming transcription.',
    language: 'Multilingual',
  },
] as const
