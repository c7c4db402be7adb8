import { countWords } from '../../../shared/credits/balance'
import {
  type Connection,
  type FinalizeExit,
  SONIOX_FINALIZE_MAX_WAIT_MS,
  SONIOX_FINALIZE_STALL_MS,
} from './connection'

export type SessionLog = (message: string, details: Record<string, unknown>) => void

export interface StopMeasures {
  startedAt: number
  finalizeAt: number
  now: number
  lastVoiceAt: number
  lastChunkLevel: number
  drainMs: number
  openWaitMs: number
  /** Null when the connection never took sound. */
  exit: FinalizeExit | null
  connection: Connection | null
  textBefore: string
  textAfter: string
  capturedSamples: number
}

/** Says where the time of a stop went and whether words may be missing: numbers only, never the words. */
export function describeStop(stop: StopMeasures): Parameters<SessionLog> {
  const { exit, connection, lastVoiceAt, startedAt, finalizeAt, now } = stop
  const isCutShort = exit !== null && exit !== 'fin' && exit !== 'unsent'
  const message = isCutShort
    ? `stop summary (NO <fin>: ${exit} — trailing words may be missing)`
    : 'stop summary'
  return [
    message,
    {
      stallMs: SONIOX_FINALIZE_STALL_MS,
      maxWaitMs: SONIOX_FINALIZE_MAX_WAIT_MS,
      msSinceVoice: lastVoiceAt ? startedAt - lastVoiceAt : null,
      lastChunkLevel: round(stop.lastChunkLevel, 3),
      drainMs: stop.drainMs,
      openWaitMs: stop.openWaitMs,
      wasOpen: exit !== null,
      ...(exit === 'unsent' && { finalizeSent: false }),
      ...(exit &&
        connection && {
          exit,
          finalizeWaitMs: now - finalizeAt,
          msSinceServerMessage: connection.server.lastMessageAt
            ? now - connection.server.lastMessageAt
            : null,
          serverSeconds: round(connection.server.audioMs / 1000, 2),
          bufferedBytes: connection.bufferedBytes(),
          sentSeconds: round(connection.sent.bytes / 32_000, 2),
          wordsBefore: countWords(stop.textBefore),
          wordsAfter: countWords(stop.textAfter),
        }),
      totalMs: now - startedAt,
      chunksSent: connection?.sent.chunks ?? 0,
      capturedSeconds: round(stop.capturedSamples / 16_000, 2),
    },
  ]
}

const round = (value: number, digits: number): number => Number(value.toFixed(digits))
