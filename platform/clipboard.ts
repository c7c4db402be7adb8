/** Everything that the clipboard offered at one moment, by content type. */
export type ClipboardSnapshot = ReadonlyMap<string, Uint8Array>

/** Writes reject with a message that can be shown to the user. What was written outlives the writer's window. */
export interface Clipboard {
  /** Empty when the clipboard holds no text. */
  readText(): Promise<string>
  writeText(text: string): Promise<void>
  /** One content in two forms: the program that pastes takes the one that it understands. */
  write(content: { text: string; html: string }): Promise<void>
  /** Every form of the content, pictures and files included. */
  readAll(): Promise<ClipboardSnapshot>
  /** Puts back what `readAll` gave; an empty snapshot empties the clipboard. */
  writeAll(snapshot: ClipboardSnapshot): Promise<void>
}
