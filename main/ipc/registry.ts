// Every request that a page can make of the core. The core's handler types and the bridge's method types are
// derived from this one table.

import type { z } from 'zod'
import { appIpcSchema } from './schemas/app'
import { authIpcSchema } from './schemas/auth'
import type { ChannelSchema } from './schemas/channel'
import { dbIpcSchema } from './schemas/db'
import { dictationIpcSchema } from './schemas/dictation'
import { dictationRuntimeIpcSchema } from './schemas/dictation-runtime'
import { localTranscriptionIpcSchema } from './schemas/local-stt'
import { rescueStoreIpcSchema } from './schemas/rescue-store'
import { widgetIpcSchema } from './schemas/widget'
import { widgetSettingsIpcSchema } from './schemas/widget-settings'
import { windowIpcSchema } from './schemas/window'

export const ipcSchemas = {
  ...windowIpcSchema,
  ...appIpcSchema,
  ...dbIpcSchema,
  ...widgetIpcSchema,
  ...widgetSettingsIpcSchema,
  ...authIpcSchema,
  ...localTranscriptionIpcSchema,
  ...dictationIpcSchema,
  ...dictationRuntimeIpcSchema,
  ...rescueStoreIpcSchema,
} satisfies Record<string, ChannelSchema>

type Schemas = typeof ipcSchemas
export type ChannelName = keyof Schemas

/** What a handler receives, and what it may answer with. */
export type HandlerArgs<C extends ChannelName> = z.output<Schemas[C]['args']>
type HandlerResult<C extends ChannelName> = z.input<Schemas[C]['return']>
type Handler<C extends ChannelName> = (
  ...args: HandlerArgs<C>
) => HandlerResult<C> | Promise<HandlerResult<C>>

/** What a caller passes, and what it gets. */
export type CallArgs<C extends ChannelName> = z.input<Schemas[C]['args']>
export type CallResult<C extends ChannelName> = z.output<Schemas[C]['return']>

/** Registers the one handler of a channel. */
export type Handle = <C extends ChannelName>(channel: C, handler: Handler<C>) => void
