/*
 * Turns the figures of one stop into a log message and its details, returned as an argument list
 * that a caller can spread into a `SpeechLog`.
 */
import { steadyNow } from '../../../shared/clock'
import { countWords } from '../../../shared/credits/balance'
import type { Connection, FinalizeExit } from './connection'

export type SpeechLog = (message: string, details: Record<string, unknown>) => void

interface Stop {
  /**
   * Must come from the same clock as `steadyNow()`, which it is subtracted from.
   */
  startedAt: number
  /**
   * Taken off the total: 120 of 500 ms leaves 380 for finalizing.
   */
  openWaitMs: number
  exit: FinalizeExit
  connection: Connection
  text: string
}

/** Says where the time of a stop went and whether words may be missing: numbers only, never the words. */
export function describeStop(stop: Stop): Parameters<SpeechLog> {
  const { exit, connection, startedAt, openWaitMs, text } = stop
  const { sent, server } = connection
  const totalMs = steadyNow() - startedAt
  return [
    exit === 'fin' ? 'stop summary' : `stop summary (NO <fin>: ${exit} — trailing words may be missing)`,
    {
      openWaitMs,
      finalizeWaitMs: totalMs - openWaitMs,
      totalMs,
      msSinceServerMessage: server.lastMessageAt ? steadyNow() - server.lastMessageAt : null,
      serverSeconds: round(server.audioMs / 1000),
      sentSeconds: round(sent.bytes / 32_000),
      chunksSent: sent.chunks,
      bufferedBytes: connection.bufferedBytes(),
      words: countWords(text),
    },
  ]
}

/**
 * 48,000 bytes over 32,000 gives 1.5, a number without padded zeros.
 */
const round = (value: number): number => Number(value.toFixed(2))
