// Music and films stop while someone speaks, and go on afterwards.

import Gio from 'gi://Gio'
import GLib from 'gi://GLib'
import type { Native } from '../../../gjs/native'

const PLAYER = 'org.mpris.MediaPlayer2.Player'

export function createPlayers() {
  let paused: string[] = []
  /** Players answer slowly, and one take may follow another at once: each step waits for the one before it. */
  let last = Promise.resolve()

  function next(step: () => Promise<void>): Promise<void> {
    last = last.then(step)
    return last
  }

  const pause = () =>
    next(async () => {
      paused.push(...(await pausePlaying()))
    })

  /** Only what was paused here goes on; what the user paused stays silent. */
  const resume = () =>
    next(async () => {
      const names = paused
      paused = []
      const resumed = names.map(async (name) => {
        if ((await status(name)) === 'Paused') await call(name, PLAYER, 'Play')
      })
      await Promise.all(resumed)
    })

  return { pause, resume }
}

async function pausePlaying(): Promise<string[]> {
  const answer = await call('org.freedesktop.DBus', 'org.freedesktop.DBus', 'ListNames', null, '/')
  const names: string[] = answer?.deepUnpack()[0] ?? []
  const players = names.filter((name) => name.startsWith('org.mpris.MediaPlayer2.'))
  const playing = await Promise.all(players.map(async (name) => (await status(name)) === 'Playing'))
  const found = players.filter((_, index) => playing[index])
  await Promise.all(found.map((name) => call(name, PLAYER, 'Pause')))
  return found
}

async function status(player: string): Promise<string | null> {
  const property = new GLib.Variant('(ss)', [PLAYER, 'PlaybackStatus'])
  const answer = await call(player, 'org.freedesktop.DBus.Properties', 'Get', property)
  return answer?.recursiveUnpack()[0] ?? null
}

/** Null when the other side is gone or says no: a player that doesn't answer just plays on. */
function call(
  name: string,
  face: string,
  method: string,
  args: unknown = null,
  path?: string,
): Promise<Native> {
  return new Promise((resolve) => {
    Gio.DBus.session.call(
      name,
      path ?? '/org/mpris/MediaPlayer2',
      face,
      method,
      args,
      null,
      Gio.DBusCallFlags.NO_AUTO_START,
      500,
      null,
      (connection: Native, result: unknown) => {
        try {
          resolve(connection.call_finish(result))
        } catch {
          resolve(null)
        }
      },
    )
  })
}
