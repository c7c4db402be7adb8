/*
 * Posts a JSON body to a backend path and resolves with the response; checking its status is left
 * to the caller.
 */
import { type ApiFetch, type ApiResponse, buildHeaders } from '../../../shared/backend/request'
import { backendUrl } from '../../../shared/build-settings'

export const postJson = (apiFetch: ApiFetch, path: string, body: unknown): Promise<ApiResponse> =>
  apiFetch(backendUrl(path), {
    method: 'POST',
    headers: buildHeaders({ json: true }),
    body: JSON.stringify(body),
  })
