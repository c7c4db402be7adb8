/** Any of Node's readable streams. */
interface Output {
  setEncoding(encoding: 'utf8'): unknown
  on(event: 'data', listener: (text: string) => void): unknown
}

/**
 * Reads what another program says. Only a line feed ends a line: Node's own reader also splits at characters that
 * may stand in a text.
 */
export function readLines(output: Output, onLine: (line: string) => void): void {
  let begun: string[] = []
  output.setEncoding('utf8')
  output.on('data', (text) => {
    const [end = '', ...others] = text.split('\n')
    begun.push(end)
    for (const next of others) {
      const line = begun.join('')
      begun = [next]
      onLine(line)
    }
  })
}

/** Reads a message in JSON a line. One that can't be read costs nothing but itself. */
export function readMessages<Message>(output: Output, onMessage: (message: Message) => void): void {
  readLines(output, (line) => {
    const message = parse(line)
    if (message) onMessage(message as Message)
  })
}

/** Null for what is no object: libraries print lines of their own. */
function parse(line: string): object | null {
  try {
    const message: unknown = JSON.parse(line)
    return typeof message === 'object' ? message : null
  } catch {
    return null
  }
}
