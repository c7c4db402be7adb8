import { parseJson } from './json'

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

/**
 * Reads a message in JSON a line. One that can't be read costs nothing but itself, and libraries print lines of their
 * own.
 */
export function readMessages<Message>(output: Output, onMessage: (message: Message) => void): void {
  readLines(output, (line) => {
    const message = parseJson(line)
    if (typeof message === 'object' && message) onMessage(message as Message)
  })
}
