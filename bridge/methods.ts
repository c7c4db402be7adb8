import type { NotificationName, Notifications } from '../main/ipc/notifications'
import type { CallArgs, CallResult, ChannelName } from '../main/ipc/registry'
import type { Endpoint } from './endpoint'

/** Makes the methods of a group, typed by the channels that they stand for. */
export function createMethods({ invoke, on, off }: Endpoint) {
  /** Sends one value for each argument that the channel takes, whether or not the caller gave it, and no more. */
  function request<C extends ChannelName>(channel: C, argumentCount: Required<CallArgs<C>>['length']) {
    const positions = Array.from({ length: argumentCount }, (_, position) => position)
    return (...args: CallArgs<C>) =>
      invoke(channel, ...positions.map((position) => args[position])) as Promise<CallResult<C>>
  }

  /** Subscribes a callback to what a notification carries. Returns the operation that ends it. */
  function listener<C extends NotificationName>(channel: C) {
    return (callback: (value: Notifications[C][0]) => void) => {
      const hear = (value: unknown) => callback(value as Notifications[C][0])
      on(channel, hear)
      return () => off(channel, hear)
    }
  }

  return { request, listener }
}
export type Methods = ReturnType<typeof createMethods>
