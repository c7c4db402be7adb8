import { asRecord } from '../../shared/backend/read'
import { WAV_HEADER_BYTES } from '../../shared/speech/wav'
import { ok, type Routes, refuse, type SignedInCall, text } from '../http/routes'
import { recognize } from '../speech/recognition'
import type { Styling, StylingJob } from './styling'

type Fields = Record<string, unknown>

const appOf = (body: Fields): Pick<StylingJob, 'appName' | 'packageId' | 'platform' | 'uid'> => ({
  appName: text(body.appLabel) || text(body.appName),
  packageId: text(body.packageId),
  platform: text(body.platform),
  uid: text(body.transcriptionUid),
})

/** What stood in the field that the words are for, as the application tells it among all that is on the screen. */
const textInField = (screenContext: string): string =>
  /^Text already in the field: (.*)$/m.exec(screenContext)?.[1] ?? ''

/** The fields of a form in the order in which they were sent. */
async function readForm({ headers, bytes }: SignedInCall): Promise<FormData | null> {
  const type = headers['content-type'] ?? ''
  const sent = new Response(new Uint8Array(bytes), { headers: { 'content-type': type } })
  return sent.formData().catch(() => null)
}

export const transcriptionRoutes = (style: Styling): Routes => ({
  'POST /transcription': ({ account, body }) => {
    const words = text(body.rawTranscript)
    if (words === '') return refuse(400, 'There is no text to work on.')
    const isCommand = body.type === 'voice_command'
    const styled = style(account, {
      ...appOf(body),
      words,
      instructions: text(body.additionalInstructions),
      type: isCommand ? 'voice_command' : body.type === 'polish' ? 'polish' : 'dictate',
      source: body.sttSource === 'none' ? 'text' : body.sttSource === 'local' ? 'everyday' : 'pro',
      style: text(body.toneFromFrontend),
      domain: text(asRecord(body.browserTabDetection)?.hostname),
      // A selected text is itself what stands there, and is replaced.
      textBefore: body.isSelectedText ? '' : textInField(text(body.screenContext)),
    })
    return 'refusal' in styled ? styled.refusal : ok(styled.data)
  },

  /** The recording of a Pro take that was cut off: understood and styled here in one go. */
  'POST /soniox/transcribe-and-process': async (call) => {
    const form = await readForm(call)
    const audio = form?.get('audio')
    if (!form || !(audio instanceof Blob)) return refuse(400, 'Send a recording.')
    const sound = Buffer.from(await audio.arrayBuffer()).subarray(WAV_HEADER_BYTES)
    const words = await recognize(sound)
    if (words === '') return refuse(400, 'rawTranscript is required')
    const fields = Object.fromEntries([...form].filter(([, value]) => typeof value === 'string'))
    const styled = style(call.account, { ...appOf(fields), words, type: 'dictate', source: 'pro' })
    return 'refusal' in styled ? styled.refusal : ok({ text: words, ...styled.data })
  },

  /** The same for a Basic take, whose sound never leaves the device. */
  'POST /transcription/process-everyday': ({ account, body }) => {
    const words = text(body.rawTranscript)
    if (words === '') return refuse(400, 'rawTranscript is required')
    const styled = style(account, { ...appOf(body), words, type: 'dictate', source: 'everyday' })
    return 'refusal' in styled ? styled.refusal : ok(styled.data)
  },
})
