import * as z from 'zod/mini'
import { type ApiResponse, readData } from '../../shared/backend/request'

// The page's content policy lets nobody write code as it runs, which the library would try.
z.config({ jitless: true })

/** What an answer holds, where one wrong field makes all of it unusable; null when it is something else. */
export async function readAnswer<Schema extends z.ZodMiniType>(
  response: ApiResponse,
  schema: Schema,
): Promise<z.output<Schema> | null> {
  const { success, data } = z.safeParse(schema, await readData(response))
  return success ? data : null
}
