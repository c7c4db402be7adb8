// The globals of gjs. Kept apart from the modules in gi.d.ts, since tests run under Node, which has its own.

declare function print(...values: unknown[]): void
declare function printerr(...values: unknown[]): void

declare const console: {
  log(...values: unknown[]): void
  warn(...values: unknown[]): void
  error(...values: unknown[]): void
}
declare function setTimeout(callback: () => void, ms?: number): number
declare function clearTimeout(id: number | undefined): void
declare function setInterval(callback: () => void, ms?: number): number
declare function clearInterval(id: number | undefined): void

declare class TextEncoder {
  encode(text?: string): Uint8Array
}
declare class TextDecoder {
  constructor(label?: string)
  decode(bytes?: Uint8Array | ArrayBuffer): string
}

interface ImportMeta {
  readonly url: string
}
