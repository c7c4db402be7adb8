import type { StyledText } from '../processing/processor'
import { findTone } from '../styles/find-tone'
import { isAuto } from '../styles/tone-state'
import type { DictationControllerContext } from './context'
import { buildHistoryMeta } from './history-meta'
import { type HeardTake, isCutCommand, type Output } from './stopped-take'

/** The take as History keeps it. */
export function createTakeRow(ctx: DictationControllerContext) {
  const { analytics, audioAnalytics, db } = ctx.deps

  /** What History calls the style. */
  function nameStyle({ text, tone }: StyledText, { raw, styleAtEntry }: HeardTake): string {
    if (tone && !isAuto(tone)) return tone
    if (text === raw) return 'Original'
    const options = ctx.tones.options()
    const shown = findTone(options, styleAtEntry) ?? findTone(options, ctx.tones.defaultToneId())
    return shown?.label ?? 'Neutral'
  }

  /** Resolves to whether the row is there. */
  async function saveRow({ take, styled, uid, tone, app, durationSeconds }: Output): Promise<boolean> {
    const { raw, selection, audio, recording } = take
    const { text, failure } = styled
    const meta = buildHistoryMeta(ctx, app, durationSeconds)
    try {
      await db.saveNewTranscription(
        {
          uid,
          cleanedTranscript: text,
          originalTranscript: raw,
          tone,
          appLabel: meta.appName,
          type: selection ? 'voice_command' : 'dictate',
          ...(!failure && !isCutCommand(take) && { recordingUid: recording.uid }),
          ...(selection && { voiceCommandRaw: selection, voiceCommandName: raw }),
        },
        meta,
      )
    } catch (error) {
      analytics.captureException(error, { source: 'widget.save_history' })
      return false
    }
    if (audio.length > 0) {
      const processedText = [{ polishedText: text, toneName: tone }]
      ctx.run(
        'audio-analytics',
        audioAnalytics.upload({ transcriptionId: uid, audio, rawText: raw, processedText }),
      )
    }
    return true
  }

  return { nameStyle, saveRow }
}
