import { spawn } from 'node:child_process'
import { createHash } from 'node:crypto'
import { once } from 'node:events'
import {
  closeSync,
  ftruncateSync,
  mkdirSync,
  mkdtempSync,
  openSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs'
import { connect, createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import type { SecondLaunch } from '../app'
import { END_WITHIN_MS } from '../hosted/quit'

/** How long a second start waits for a first one that is only just beginning. */
const ANSWER_WITHIN_MS = 3000
const RETRY_MS = 50

/** What tells two copies apart. */
interface Copy {
  version: string
  /** The screen that it hears and writes on. */
  display: string
}

interface InstanceLockOptions {
  /** There is one lock for each folder. Nobody but this user can enter it. */
  folder: string
  runtimeFolder: string | undefined
  self: Copy
  launch: SecondLaunch
  onSecondLaunch(launch: SecondLaunch): void
  /** Whether this copy shall go on in place of the one that runs, which ends in its order then. */
  mayReplace(other: Copy): Promise<boolean>
  /** The copy that runs does not answer. Asks whether it shall be ended, so that this one can go on. */
  mayEndOther(): Promise<boolean>
}

export interface InstanceLock {
  /** This process is on its way out: one that is started now waits for its end, and goes on. */
  refuseLaunches(): void
  /** Lets another process take the place of this one. */
  release(): void
}

/** Who holds the lock, and where it takes launches. */
interface Holder extends Copy {
  pid: number
  door: string
  /** It is on its way out, and takes no launches any more. */
  isEnding?: boolean
}

/**
 * The kernel takes the lock back when its process ends, however it ends. Both the locked file and the socket by which
 * launches are handed over lie where no other user of the computer can touch them.
 */
export async function takeInstanceLock(options: InstanceLockOptions): Promise<InstanceLock | null> {
  const { self, launch, mayReplace, mayEndOther } = options
  const file = join(options.folder, 'instance.lock')
  mkdirSync(options.folder, { recursive: true, mode: 0o700 })

  let waitsSince = Date.now()
  let wasAsked = false
  let isReplacing = false
  let signal: NodeJS.Signals | null = null
  while (true) {
    const lock = await lockFile(file)
    if (lock !== null) {
      const door = await openDoor(options)
      const holder: Holder = { ...self, pid: process.pid, door: door.path }
      writeFileSync(file, JSON.stringify(holder))
      return {
        refuseLaunches() {
          // First, since a full disk may refuse the rest.
          door.close()
          writeFileSync(file, JSON.stringify({ ...holder, isEnding: true } satisfies Holder))
        },
        release() {
          door.close()
          closeSync(lock)
        },
      }
    }
    const holder = readHolder(file)
    if (holder && signal) {
      // The lock has just been found taken, so this is who has it, however long the user thought about it.
      end(holder.pid, signal)
      signal = null
    } else if (holder && !wasAsked) {
      wasAsked = true
      isReplacing = !holder.isEnding && (await mayReplace(holder))
      if (isReplacing) signal = 'SIGTERM'
      waitsSince = Date.now()
      continue
    } else if (holder && !isReplacing && (await handOver(holder.door, launch))) return null
    else if (Date.now() > waitsSince + (holder?.isEnding ? END_WITHIN_MS : ANSWER_WITHIN_MS)) {
      if (!holder || !(await mayEndOther())) return null
      signal = 'SIGKILL'
      waitsSince = Date.now()
    }
    await sleep(RETRY_MS)
  }
}

/** The descriptor that holds the lock, or null while another process does. */
async function lockFile(file: string): Promise<number | null> {
  const descriptor = openSync(file, 'a', 0o600)
  // Node has no call for it. The lock belongs to the open file, which this process shares with the program.
  const program = spawn('flock', ['--nonblock', '3'], { stdio: ['ignore', 'ignore', 'ignore', descriptor] })
  const [code] = await once(program, 'exit')
  if (code === 0) {
    // What stands there is about a process that has ended.
    ftruncateSync(descriptor)
    return descriptor
  }
  closeSync(descriptor)
  return null
}

function readHolder(file: string): Holder | null {
  try {
    // A release from before copies told their version may still run while this one is installed.
    return { version: '0.0.0', display: '', ...JSON.parse(readFileSync(file, 'utf8')) }
  } catch {
    // The process that holds the lock has only just begun.
    return null
  }
}

function end(pid: number, signal: NodeJS.Signals): void {
  try {
    process.kill(pid, signal)
  } catch {
    // The process has ended by itself.
  }
}

const isPrivate = (folder: string): boolean => {
  const facts = statSync(folder, { throwIfNoEntry: false })
  return facts !== undefined && facts.uid === process.getuid?.() && (facts.mode & 0o077) === 0
}

/** What belongs to a user-data folder for as long as its user is logged in. Null without a private place for that. */
export function runtimePathOf(folder: string, runtimeFolder: string | undefined): string | null {
  if (!runtimeFolder || !isPrivate(runtimeFolder)) return null
  return join(runtimeFolder, `wembrix-${createHash('sha256').update(folder).digest('hex').slice(0, 24)}`)
}

async function openDoor({ folder, runtimeFolder, onSecondLaunch }: InstanceLockOptions) {
  const place = runtimePathOf(folder, runtimeFolder) ?? join(mkdtempSync(join(tmpdir(), 'wembrix-')), 'door')
  const path = `${place}.sock`
  rmSync(path, { force: true })
  const server = createServer({ allowHalfOpen: true }, (caller) => receive(caller, onSecondLaunch))
  server.listen({ path }).unref()
  await once(server, 'listening')
  return { path, close: () => void server.close() }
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
