/*
 * Builds the feedback survey's address from whatever the profile holds. Without a name or an email
 * the bare address is returned, with no trailing question mark.
 */
import { webSiteUrl } from '../../../../shared/build-settings'
import type { UserProfile } from '../../../api/account/hooks'

const FEEDBACK_SURVEY_URL = webSiteUrl('/survey/wembrix_micro_survey_A')

/** The survey's address carries who answers it. */
export function buildSurveyUrl(
  profile: Pick<UserProfile, 'firstName' | 'lastName' | 'email'> | null | undefined,
): string {
  const parameters = new URLSearchParams()
  // Missing parts drop out before joining, so 'Ada' without a last name gives `name=Ada`.
  const name = [profile?.firstName, profile?.lastName].filter(Boolean).join(' ').trim()
  if (name) parameters.set('name', name)
  if (profile?.email) parameters.set('email', profile.email)
  const query = parameters.toString()
  return query ? `${FEEDBACK_SURVEY_URL}?${query}` : FEEDBACK_SURVEY_URL
}
