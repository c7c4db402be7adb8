/*
 * Turns the text answers of the form into the properties that analytics hold of a person. The
 * conversion is separate from the sending: the hook returns a function that takes the whole set of
 * answers, converts it and passes it on.
 */
import { useCallback } from 'react'
import { useAnalytics } from '../analytics/use-analytics'

/** The answers as they stand in the form. */
export interface ProfileAnswers {
  age: string
  company: string
  designation: string
  referralChannel: string
  referralDetail: string
}

/**
 * The bounds are exclusive and must ascend, since the first match wins: 25 is not below 25, so it
 * falls to '25-34'.
 */
const BRACKETS: [below: number, bracket: string][] = [
  [25, '18-24'],
  [35, '25-34'],
  [45, '35-44'],
  [55, '45-54'],
]

function toAgeBracket(age: number): string | undefined {
  // An empty answer arrives here as 0 and letters as NaN. Without a bracket, the age itself is
  // left out as well.
  if (!(Number.isFinite(age) && age > 0)) return undefined
  return BRACKETS.find(([below]) => age < below)?.[1] ?? '55+'
}

/** What analytics know of a person; an answer that was not given is absent. */
export function buildProfileAttributes(answers: ProfileAnswers) {
  const age = Number(answers.age)
  const age_bracket = toAgeBracket(age)
  return {
    age: age_bracket && age,
    age_bracket,
    company: answers.company.trim() || undefined,
    designation: answers.designation.trim() || undefined,
    referral_channel: answers.referralChannel.trim() || undefined,
    referral_detail: answers.referralDetail.trim() || undefined,
  }
}

export function useProfileAttributesSync(): (answers: ProfileAnswers) => void {
  const { setPersonProperties } = useAnalytics()
  return useCallback((answers) => setPersonProperties(buildProfileAttributes(answers)), [setPersonProperties])
}
