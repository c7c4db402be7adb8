import { createHash } from 'node:crypto'
import { mkdirSync, rmSync } from 'node:fs'
import { connect, createServer, type Server } from 'node:net'
import { dirname, join } from 'node:path'
import type { SecondLaunch } from '../app'

/** How long a second start waits for a first one that is only just beginning, or on its way out. */
const ANSWER_WITHIN_MS = 3000
const RETRY_MS = 50

interface InstanceLockOptions {
  /** One lock for each of these. */
  folder: string
  runtimeFolder: string | undefined
  launch: SecondLaunch
  onSecondLaunch(launch: SecondLaunch): void
}

export interface InstanceLock {
  /** Lets another process take the place of this one. */
  release(): void
}

/**
 * The lock is a name that the kernel takes back when its process ends, however it ends. Launches are handed over
 * by a socket that only this user can reach.
 */
export async function takeInstanceLock(options: InstanceLockOptions): Promise<InstanceLock | null> {
  const { folder, launch, onSecondLaunch } = options
  const name = `wembrix-${createHash('sha256').update(folder).digest('hex').slice(0, 24)}`
  const socket = join(options.runtimeFolder || folder, `${name}.sock`)

  const deadline = Date.now() + ANSWER_WITHIN_MS
  while (true) {
    const lock = await listen(createServer(), `\0${name}`)
    if (lock) {
      mkdirSync(dirname(socket), { recursive: true })
      rmSync(socket, { force: true })
      const door = await listen(
        createServer({ allowHalfOpen: true }, (caller) => receive(caller, onSecondLaunch)),
        socket,
      )
      return {
        release() {
          door?.close()
          lock.close()
        },
      }
    }
    if (await handOver(socket, launch)) return null
    if (Date.now() > deadline) return null
    await new Promise((next) => setTimeout(next, RETRY_MS))
  }
}

function listen(server: Server, path: string): Promise<Server | null> {
  return new Promise((resolve, reject) => {
    server.once('error', (error: NodeJS.ErrnoException) =>
      error.code === 'EADDRINUSE' ? resolve(null) : reject(error),
    )
    server.listen({ path }, () => {
      server.unref()
      resolve(server)
    })
  })
}

function receive(caller: NodeJS.ReadWriteStream, onSecondLaunch: (launch: SecondLaunch) => void): void {
  let text = ''
  caller.setEncoding('utf8')
  caller.on('data', (chunk) => {
    text += chunk
  })
  caller.on('error', () => {})
  caller.on('end', () => {
    caller.end('taken')
    try {
      onSecondLaunch(JSON.parse(text))
    } catch {
      // Cut off in the middle: that process has seen no answer and tries again.
    }
  })
}

function handOver(socket: string, launch: SecondLaunch): Promise<boolean> {
  return new Promise((resolve) => {
    const call = connect({ path: socket }, () => call.end(JSON.stringify(launch)))
    call.setTimeout(ANSWER_WITHIN_MS, () => call.destroy())
    call.on('data', () => resolve(true))
    call.on('error', () => resolve(false))
    call.on('close', () => resolve(false))
  })
}
