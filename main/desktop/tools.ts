import { execFile } from 'node:child_process'

interface ToolResult {
  ok: boolean
  /** Standard output, trimmed. */
  output: string
  /** What went wrong, in the program's own words where it has any. */
  error?: string
}

/** Runs a program of the operating system. Never rejects: what fails is "not ok". */
export type RunTool = (
  tool: string,
  args: string[],
  options?: { timeout?: number; maxBuffer?: number },
) => Promise<ToolResult>

export const runTool: RunTool = (tool, args, options = {}) =>
  new Promise((resolve) => {
    execFile(tool, args, { encoding: 'utf8', ...options }, (error, output, complaint) =>
      resolve({
        ok: !error,
        output: output.trim(),
        error: error ? complaint.trim() || error.message : undefined,
      }),
    )
  })
