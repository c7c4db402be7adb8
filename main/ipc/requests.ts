import { type CallResult, type ChannelName, type Handle, type HandlerArgs, ipcSchemas } from './registry'

function validateArgs<C extends ChannelName>(channel: C, args: unknown[]): HandlerArgs<C> {
  return ipcSchemas[channel].args.parse(args) as HandlerArgs<C>
}

function validateReturn<C extends ChannelName>(channel: C, result: unknown): CallResult<C> {
  return ipcSchemas[channel].return.parse(result) as CallResult<C>
}

type AnyHandler = (...args: unknown[]) => unknown

/** The core's side of the request channels: one handler a name, every value checked on its way in and out. */
export function createRequests() {
  const handlers = new Map<string, AnyHandler>()

  /** Registers a handler whose values are not checked, as for the page functions of the auth client. */
  function handleUnchecked(channel: string, handler: AnyHandler): void {
    if (handlers.has(channel)) throw new Error(`"${channel}" has a handler already`)
    handlers.set(channel, handler)
  }

  const handle: Handle = (channel, handler) => {
    const run = handler as AnyHandler
    handleUnchecked(channel, async (...args) =>
      validateReturn(channel, await run(...validateArgs(channel, args))),
    )
  }

  async function call(channel: string, args: unknown[]): Promise<unknown> {
    const handler = handlers.get(channel)
    if (!handler) throw new Error('No handler is registered for it')
    return handler(...args)
  }

  return { handle, handleUnchecked, call }
}
export type Requests = ReturnType<typeof createRequests>
