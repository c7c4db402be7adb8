import { execFile } from 'node:child_process'

export interface ToolResult {
  ok: boolean
  /** Standard output, trimmed. */
  output: string
}

/** Runs a program of the operating system. Never rejects: what fails is "not ok". */
export type RunTool = (
  tool: string,
  args: string[],
  options?: { timeout?: number; maxBuffer?: number },
) => Promise<ToolResult>

export const runTool: RunTool = (tool, args, options = {}) =>
  new Promise((resolve) => {
    execFile(tool, args, { encoding: 'utf8', ...options }, (error, output) =>
      resolve({ ok: !error, output: output.trim() }),
    )
  })
