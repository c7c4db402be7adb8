// The floating widget alone on a desktop, with the test in the place of the core.

import { join } from 'node:path'
import type { Readable } from 'node:stream'
import type { WidgetBridgeMessage } from '../main/desktop/widget/channels'
import type { FromWidget, ToWidget } from '../main/desktop/widget/messages'
import { resolveSnapshot, type WidgetSnapshot } from '../main/desktop/widget/snapshot'
import { createDeviceSettings } from '../main/persistence/settings/settings'
import { DEFAULT_HOTKEYS } from '../shared/hotkeys/vocabulary'
import { readMessages } from '../shared/lines'
import { until, type VirtualDesktop } from './desktop'

const arch = process.arch === 'arm64' ? 'arm64' : 'x86_64'
const program = join(
  import.meta.dirname,
  `../native/macos-widget/.build/${arch}-apple-macosx/release/WembrixWidget`,
)

export type WidgetProgram = Awaited<ReturnType<typeof startWidget>>

export async function startWidget(desktop: VirtualDesktop, state: Partial<WidgetSnapshot> = {}) {
  const child = desktop.start(program, [], { WIDGET_AUDIO_PIPE_FD: '3' })
  const told: WidgetBridgeMessage[] = []
  let soundBytes = 0
  const sound = child.stdio[3] as Readable
  sound.on('data', (chunk: Buffer) => {
    soundBytes += chunk.length
  })
  readMessages<WidgetBridgeMessage>(child.stdout!, (message) => told.push(message))

  /** Channels are named without the prefix that they all have. */
  function send(channel: keyof ToWidget, payload: object = {}): void {
    child.stdin?.write(`${JSON.stringify({ channel: `widget-bridge:${channel}`, payload })}\n`)
  }

  async function tells(channel: keyof FromWidget): Promise<WidgetBridgeMessage> {
    const find = () => told.findIndex((message) => message.channel === `widget-bridge:${channel}`)
    await until(`the widget's ${channel}`, async () => find() >= 0)
    // What came before it was of no interest; the next question is about what follows.
    return told.splice(0, find() + 1).at(-1)!
  }

  await tells('request-state')
  const shown: Partial<WidgetSnapshot> = {
    widgetInteractionMode: 'off',
    widgetVisibilityMode: 'always_visible',
    pauseMediaWhileRecording: false,
    ...state,
  }
  send('state-changed', resolveSnapshot(shown, createDeviceSettings(desktop.folder), DEFAULT_HOTKEYS))
  // The widget answers in turn: once it has answered this, it watches the keys.
  send('get-frontmost-context', { requestId: 'ready' })
  await tells('frontmost-context-result')

  return {
    pid: child.pid!,
    send,
    tells,
    /** What it has said that nobody has asked for yet. */
    said: () => told.map(({ channel }) => channel.replace('widget-bridge:', '')),
    soundBytes: () => soundBytes,
    /** Ends the line, as when the core has gone. Resolves with the widget's exit code. */
    async abandon(): Promise<number | null> {
      child.stdin?.end()
      child.stdout?.destroy()
      if (child.exitCode === null) await new Promise((done) => child.once('exit', done))
      return child.exitCode
    },
  }
}
