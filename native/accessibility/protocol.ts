// What the module and its host process say to each other: one JSON object a line each way.

import type {
  Destination,
  MarkedText,
  Place,
  ReplaceTextContext,
  TextAroundRangeRequest,
  TextAroundRangeResult,
  TextInsertionResult,
} from '../../main/desktop/text/addon-types'
import type { ScreenContext, ScreenContextOptions } from '../../main/ipc/schemas'
import type { UserHotkeys } from '../../shared/hotkeys/vocabulary'

export interface Operations {
  /** What the user talks with from now on. */
  setHotkeys(hotkeys: UserHotkeys): void
  insert(request: InsertRequest): Promise<TextInsertionResult>
  replace(request: ReplaceRequest): Promise<TextInsertionResult>
  read(request: TextAroundRangeRequest): TextAroundRangeResult
  /** A program that tells nothing can be made to copy: only for a take, since the clipboard is somebody's. */
  copySelection(mayCopy?: boolean): Promise<TextInsertionResult>
  markedText(): Promise<MarkedText>
  notePlace(): Place | null
  /** Whether the user has gone somewhere else since that was noted. */
  hasMovedOn(destination: Destination): boolean
  /** False when the keys could not be sent without doing harm. */
  postCopy(): Promise<boolean>
  screenContext(options?: ScreenContextOptions): Promise<ScreenContext>
}

export interface InsertRequest {
  /** Empty when nothing takes the place of what is selected. */
  text: string
  undoFirst: boolean
  resetFormatting: boolean
  /** It goes in only while the user is there. Without it, it goes wherever they are. */
  destination?: Destination
}

export type ReplaceRequest = ReplaceTextContext & { text: string }

export type OperationName = keyof Operations
export type AnswerOf<Name extends OperationName> = Awaited<ReturnType<Operations[Name]>>

export interface Request {
  id: number
  operation: OperationName
  argument?: unknown
  /** Nobody waits for it after this time (epoch milliseconds): a key pressed then would do harm. */
  until?: number
}

/** Without an answer the operation failed. */
export interface Answer {
  id: number
  answer?: unknown
}
