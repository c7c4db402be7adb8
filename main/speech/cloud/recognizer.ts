import type { WebSocket } from 'ws'
import { type RuntimeClock, raceTimeout, steadyNow } from '../../../shared/clock'
import { isCreditsBlockMessage } from '../../../shared/credits/block-message'
import { errorText } from '../../../shared/error-text'
import { QuotaExceededError } from '../../../shared/speech/quota-error'
import type { TemporaryKey } from '../../../shared/speech/temporary-key'
import type { DictationStartOptions } from '../../ipc/schemas'
import type { Recognized, Recognizer, RecognizerEvents } from '../recognizer'
import { type Connection, type FinalizeExit, openConnection } from './connection'
import { joinFinalAndInterim, SONIOX_DEFAULT_MODEL } from './protocol'
import { describeStop, type SpeechLog } from './stop-summary'

const SONIOX_TOKEN_TIMEOUT_MS = 8000
/** From the end of the speaking. A service that takes longer is not there for people who wait for their text. */
const SONIOX_STOP_OPEN_WAIT_MS = 10_000
const SILENT_STOP_OPEN_WAIT_MS = 200
/** Between two attempts to reach the service while somebody speaks. */
const RETRY_MS = 1000
/** A connection that is lost so soon after another one is not replaced at once. */
const SOON_MS = 5000

interface CloudRecognizerDeps {
  /** Prepares the way to the service without opening a websocket. */
  warm(): void
  /** Any key but the refused one. */
  fetchToken(userUid: string | null, refusedKey?: string): Promise<TemporaryKey>
  /** A websocket to the service that is about to open. */
  createSocket(): WebSocket
  log: SpeechLog
  clock: RuntimeClock
}

/**
 * Pro: the sound goes to the speech service while the user speaks. Whatever the network does, all of the sound is kept
 * here, and each connection hears it from the beginning.
 */
export function recognizeInCloud(
  { warm, fetchToken, createSocket, log, clock }: CloudRecognizerDeps,
  { model, language, userUid = null }: DictationStartOptions,
  events: RecognizerEvents,
): Recognizer {
  const wanted = { model: model?.trim() || SONIOX_DEFAULT_MODEL, language: language?.trim() || 'multi' }
  const sound: Int16Array[] = []
  let socket: Connection | null = null
  /** The same connection, from the moment that it takes sound. */
  let connection: Connection | null = null
  let text = ''
  /** What an earlier connection had understood. */
  let textBefore = ''
  let error: string | null = null
  let lostAt = Number.NEGATIVE_INFINITY
  let isFinishing = false
  let isAbandoned = false
  let endPause = (): void => {}

  warm()
  let connected = keepConnecting()

  /** Resolves once a connection takes sound, or nobody tries any more. */
  async function keepConnecting(refusedKey?: string): Promise<void> {
    for (let isLast = false; !isLast && !isAbandoned; ) {
      isLast = isFinishing
      try {
        return await connect(refusedKey)
      } catch (problem) {
        closeSocket()
        error = errorText(problem)
        log('no connection', {})
        if (problem instanceof QuotaExceededError) return refuse(problem)
      }
      await pause()
    }
  }

  /** The pause between two attempts. The end of the take cuts it short: from then on the user waits. */
  async function pause(): Promise<void> {
    const finishing = new Promise<void>((resolve) => {
      endPause = resolve
    })
    if (!isFinishing) await raceTimeout(clock, finishing, RETRY_MS, undefined)
  }

  async function connect(refusedKey?: string): Promise<void> {
    // The work goes on after the limit: a late key still serves the next take.
    const key = await raceTimeout(clock, fetchToken(userUid, refusedKey), SONIOX_TOKEN_TIMEOUT_MS, null)
    if (!key) throw new Error(`Getting a transcription key timed out after ${SONIOX_TOKEN_TIMEOUT_MS}ms.`)
    const { apiKey } = key
    if (!apiKey.trim()) throw new Error('Transcription API key is empty.')
    if (isAbandoned) return
    const opening = openConnection({
      socket: createSocket(),
      start: { apiKey, ...wanted },
      clock,
      onTranscript(transcript) {
        text = joinFinalAndInterim(transcript)
        events.onTranscript({ ...transcript, combined: text })
      },
      onServerError(message, code) {
        log('server error frame', { code })
        if (isCreditsBlockMessage(message)) refuse(new Error(message))
        else lose(message)
      },
      onKeyRefused: (message) => lose(message, apiKey),
      onLost(code) {
        log('WebSocket close', { code })
        lose('The connection was interrupted during recording.')
      },
    })
    socket = opening
    await opening.opened
    for (const samples of sound) opening.sendAudio(samples)
    connection = opening
  }

  /** The take goes on, and the next connection hears all of it. */
  function lose(message: string, refusedKey?: string): void {
    if (isAbandoned || !connection) return
    closeSocket()
    error = message
    if (text.length > textBefore.length) textBefore = text
    text = ''
    const isSoon = steadyNow() - lostAt < SOON_MS
    lostAt = steadyNow()
    connected = isSoon ? pause().then(() => keepConnecting(refusedKey)) : keepConnecting(refusedKey)
  }

  function refuse(problem: Error): void {
    abandon()
    events.onRefused(problem)
  }

  function closeSocket(): void {
    socket?.close()
    socket = null
    connection = null
  }

  function abandon(): void {
    isAbandoned = true
    endPause()
    socket?.cancel()
    socket = null
    connection = null
    // The take can forget its sound only if no copy is left here.
    sound.length = 0
    warm()
  }

  /** Waits for a connection that takes sound and, when that one breaks off meanwhile, for the next. */
  async function reach(left: () => number): Promise<void> {
    for (let way = null; way !== connected && left() > 0; ) {
      way = connected
      await raceTimeout(clock, way, left(), undefined)
    }
  }

  async function finish({ isSilent }: { isSilent: boolean }): Promise<Recognized> {
    const startedAt = steadyNow()
    const patience = isSilent ? SILENT_STOP_OPEN_WAIT_MS : SONIOX_STOP_OPEN_WAIT_MS
    const left = () => Math.max(0, patience - (steadyNow() - startedAt))
    isFinishing = true
    endPause()
    let exit: FinalizeExit | null = null
    // A connection that is lost in the last moment is made good by another one.
    for (let tries = 0; tries < 2 && (exit === null || exit === 'closed'); tries++) {
      await reach(left)
      if (!connection) break
      const current: Connection = connection
      const openWaitMs = steadyNow() - startedAt
      exit = await current.finalize()
      current.endAudio()
      log(...describeStop({ startedAt, openWaitMs, exit, connection: current, text }))
    }
    closeSocket()
    abandon()
    const isWhole = exit === 'fin'
    const heard = isWhole || text.length >= textBefore.length ? text : textBefore
    return {
      // A service that never heard all of it may have understood but the first words.
      text: exit === null ? '' : heard,
      incomplete: !isWhole,
      error: isWhole ? null : error,
    }
  }

  return {
    hear(samples) {
      sound.push(samples)
      connection?.sendAudio(samples)
    },
    finish,
    abandon,
  }
}
