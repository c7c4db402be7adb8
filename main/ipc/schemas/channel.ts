import * as z from 'zod'

/** One request channel: the argument list by position, and the result. */
export interface ChannelSchema {
  args: z.ZodType<unknown[], unknown[]>
  return: z.ZodType
}

export const noArgs = z.tuple([])
export const nothing = z.void()

/** A command: nothing goes in, nothing comes back. */
export const command = { args: noArgs, return: nothing }
