import * as z from 'zod/mini'
import { type ApiResponse, readData } from '../../shared/backend/request'

// The page's content policy forbids code that is written while it runs; the library would try that for speed.
z.config({ jitless: true })

/** Reads an answer in which one wrong field makes everything unusable; null when it does not fit the schema. */
export async function readAnswer<Schema extends z.ZodMiniType>(
  response: ApiResponse,
  schema: Schema,
): Promise<z.output<Schema> | null> {
  const { success, data } = z.safeParse(schema, await readData(response))
  return success ? data : null
}
