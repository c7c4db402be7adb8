import { type ApiFetch, type ApiResponse, buildHeaders } from '../../shared/backend/request'
import { backendUrl } from '../../shared/build-settings'

/** Sends JSON to the backend. It resolves with any answer, also a refusal, and rejects only when there was none. */
export const postJson = (
  apiFetch: ApiFetch,
  path: string,
  body: unknown,
  more: Pick<NonNullable<Parameters<ApiFetch>[1]>, 'isEachMeant'> = {},
): Promise<ApiResponse> =>
  apiFetch(backendUrl(path), {
    method: 'POST',
    headers: buildHeaders({ json: true }),
    body: JSON.stringify(body),
    ...more,
  })
