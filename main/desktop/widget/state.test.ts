/*
 * Runs the widget's state against device settings stored in a temporary folder, with fakes for the
 * hotkeys, the runtime and the question whether anybody can talk. Each test gets its own state
 * from setUp, puts a report or a sync in, and reads what comes out in two places: the last message
 * sent, which carries one part of the state, and whole(), which merges everything known so far.
 */
import { describe, expect, it, vi } from 'vitest'
import { createDeviceSettings } from '../../persistence/settings/settings'
import { temporaryFolder } from '../../persistence/testing'
import { WIDGET_BRIDGE_CHANNELS as CHANNEL, type WidgetBridgeMessage } from './channels'
import { createWidgetState } from './state'

function setUp({ runtimeActive = true } = {}) {
  const canTalk = vi.fn(() => true)
  const sent: WidgetBridgeMessage[] = []
  const settings = createDeviceSettings(temporaryFolder())
  const state = createWidgetState({
    send: (message) => sent.push(message),
    settings,
    getCurrentHotkeys: () => ({ primaryHotKey: 'Double+F13', pushToTalkHotKey: 'F13' }),
    canTalk,
    isRuntimeActive: () => runtimeActive,
    wakeRendererForDictation: vi.fn(),
  })
  // Before anything is sent last() gives undefined, which is why the tests read it with an
  // optional chain.
  return { state, settings, sent, canTalk, last: () => sent.at(-1) }
}

/**
 * pasteToneUpdate is not a field of the snapshot: projectReport copies it from the payload into
 * this one message, and resolveSnapshot leaves it out of what is kept.
 */
const card = { channel: CHANNEL.OVERLAY_PATCH, payload: { pasteText: 'Ready', pasteToneUpdate: true } }

describe("the widget's state", () => {
  it("begins with the device's own settings, the user's hotkeys among them", () => {
    expect(setUp().state.whole()).toMatchObject({
      phase: 'idle',
      toneLabel: 'Neutral',
      bubbleEnabled: true,
      primaryHotKey: 'Double+F13',
      pushToTalkHotKey: 'F13',
      widgetVisibilityMode: 'edge_peek',
      everydayAvailable: true,
    })
  })

  it('travels in parts, each complete and without foreign fields', () => {
    const { state, last } = setUp()
    // isConnecting is unknown to resolveSnapshot and is dropped, while audioSamples and
    // hasTranscript, which nobody reported, are filled with their beginnings.
    state.report({ channel: CHANNEL.RECORDING_PATCH, payload: { audioLevel: 0.5, isConnecting: true } })
    expect(last()?.payload).toEqual({ audioLevel: 0.5, audioSamples: [], hasTranscript: false })
    // A null counts as not reported, so phase stays idle, and the stored placement replaces the
    // reported left.
    state.report({ channel: CHANNEL.SHELL_STATE_CHANGED, payload: { phase: null, widgetPlacement: 'left' } })
    expect(last()?.payload).toMatchObject({ phase: 'idle', widgetPlacement: 'right' })
  })

  it('follows a setting of the device that is stored anew', async () => {
    const { state, settings, last } = setUp()
    expect(state.whole()).toMatchObject({ pauseMediaWhileRecording: true })
    await settings.widgetPauseMedia.set(false)
    // Storing alone sends nothing. The sync reads the settings again, and its fields replace the
    // true that whole() left in the known state.
    state.syncSetting('widgetPauseMedia')
    expect(last()).toMatchObject({
      channel: CHANNEL.SHELL_STATE_CHANGED,
      payload: { pauseMediaWhileRecording: false },
    })
  })

  it('tells whether anybody can talk at that moment, whatever else is told', () => {
    const { state, canTalk, last } = setUp()
    canTalk.mockReturnValue(false)
    state.syncCanTalk()
    expect(last()?.payload).toMatchObject({ canTalk: false })
    // No sync follows this change: each report asks canTalk anew, so the false kept from the
    // message before is overwritten.
    canTalk.mockReturnValue(true)
    state.report({ channel: CHANNEL.SHELL_STATE_CHANGED, payload: { phase: 'recording' } })
    expect(last()?.payload).toMatchObject({ canTalk: true })
  })

  it('keeps an open card, which a changed setting neither closes nor brings back', async () => {
    const { state, settings, last } = setUp()
    state.report(card)
    expect(last()?.payload).toMatchObject({ pasteText: 'Ready', pasteToneUpdate: true })
    await settings.widgetInteractionMode.set('off')
    state.syncSetting('widgetInteractionMode')
    expect(last()?.payload).toMatchObject({ bubbleEnabled: false })
    // A changed setting sends the shell state, which has no overlay fields, so the widget hears
    // nothing of the card although whole() still holds it.
    expect(last()?.payload).not.toHaveProperty('pasteText')
    expect(state.whole()).toMatchObject({ pasteText: 'Ready', widgetInteractionMode: 'off' })
    expect(state.whole()).not.toHaveProperty('pasteToneUpdate')
  })

  it('belongs to the runtime while that is active, but for the selection of the main window', () => {
    const { state, sent } = setUp()
    state.reportFromWindow(card)
    // The runtime does not own this channel, so the message gets as far as report, but
    // projectReport has no case for it and nothing is sent.
    state.reportFromWindow({ channel: CHANNEL.TOUR_HIGHLIGHT, payload: {} })
    state.reportFromWindow({ channel: CHANNEL.HOST_SELECTION_CHANGED, payload: { text: 'a' } })
    expect(sent).toEqual([{ channel: CHANNEL.HOST_SELECTION_CHANGED, payload: { text: 'a' } }])

    const onboarding = setUp({ runtimeActive: false })
    onboarding.state.reportFromWindow(card)
    expect(onboarding.last()?.payload).toMatchObject({ pasteText: 'Ready' })
  })
})
