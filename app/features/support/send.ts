/*
 * Posts the two support forms to the backend and gives each form a hook that does it. Both hooks
 * come from one factory, which ties a form's name to its write function and takes `apiFetch` from
 * the session. The name is part of the mutation key, so `isSending` is read from the shared
 * mutation cache and not from the component that started the send.
 */
import { useIsMutating, useMutation } from '@tanstack/react-query'
import { readBody, trimmedOrNull } from '../../../shared/backend/read'
import type { ApiFetch } from '../../../shared/backend/request'
import { postJson } from '../../api/post'
import { useAuth } from '../../api/session/auth'
import type { FeatureRequestBody } from './feature-request'
import type { ReportIssueBody } from './issue-report'

/** Sends a form. It resolves only when the backend says that it has it. */
async function send(apiFetch: ApiFetch, path: string, body: unknown, failed: string): Promise<unknown> {
  const response = await postJson(apiFetch, path, body)
  const reply = await readBody(response)
  // An ok status is not enough: a 200 with the body `{}` has no data, so it ends as "Could not
  // submit issue (HTTP 200)".
  if (response.ok && reply.data) return reply.data
  throw new Error(
    trimmedOrNull(reply.message) ?? trimmedOrNull(reply.error) ?? `${failed} (HTTP ${response.status})`,
  )
}

export const createReportIssue = (apiFetch: ApiFetch, body: ReportIssueBody) =>
  send(apiFetch, '/report-issues', body, 'Could not submit issue')
const createFeatureRequest = (apiFetch: ApiFetch, body: FeatureRequestBody) =>
  send(apiFetch, '/feature-requests', body, 'Could not send your suggestion')

const sender =
  <Body>(form: string, write: (apiFetch: ApiFetch, body: Body) => Promise<unknown>) =>
  () => {
    const { apiFetch } = useAuth()
    const mutationKey = ['support', form]
    const { mutateAsync } = useMutation({ mutationKey, mutationFn: (body: Body) => write(apiFetch, body) })
    /** The form may have been left, and opened again, while it is being sent. */
    return { send: mutateAsync, isSending: useIsMutating({ mutationKey }) > 0 }
  }
export const useCreateReportIssue = sender('report', createReportIssue)
export const useCreateFeatureRequest = sender('idea', createFeatureRequest)
