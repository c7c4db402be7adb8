// What the account says of a person, what stands in the form, and what of it has to be saved.

import type { AccountInfo } from '../../../../shared/account/info'
import { isValidAge } from '../../../profile/age'
import type { ProfileAnswers } from '../../../profile/attributes'
import { composeReferral, parseReferral } from '../../../profile/referral'
import { parseSocialLinks, type SocialLink } from './links/social-links'

/** The answers as they stand in the form. */
export interface ProfileForm extends ProfileAnswers {
  name: string
  links: readonly SocialLink[]
}

interface SavedProfile {
  name: string
  company: string
  designation: string
  age: string
  referral: string
  links: readonly SocialLink[]
  persona: string
}

/** The fields of the account that have changed. The three names always go together. */
export interface AccountProfilePatch {
  name?: string
  firstName?: string
  lastName?: string
  company_name?: string
  designation?: string
  age?: number
  referralChannel?: string
  social_links?: string[]
  persona?: string
}

export const EMPTY_FORM: ProfileForm = {
  name: '',
  age: '',
  company: '',
  designation: '',
  referralChannel: '',
  referralDetail: '',
  links: [],
}

export function readSavedProfile({ user, data }: AccountInfo): SavedProfile {
  const names = [data.firstName, data.lastName].map((name) => name?.trim()).filter(Boolean)
  return {
    name: names.join(' ') || user.name.trim(),
    company: data.company_name ?? '',
    designation: data.designation ?? '',
    age: data.age?.toString() ?? '',
    referral: data.referralChannel ?? '',
    links: parseSocialLinks(data.social_links),
    persona: data.persona ?? '',
  }
}

export function toForm({ referral, links, name, company, designation, age }: SavedProfile): ProfileForm {
  const { category, specific } = parseReferral(referral)
  return { name, company, designation, age, links, referralChannel: category, referralDetail: specific }
}

/** The answers that are no longer as the form was filled with them. */
export const editsOf = (form: ProfileForm, filledWith: ProfileForm): Partial<ProfileForm> =>
  Object.fromEntries(
    Object.entries(form).filter(
      ([name, answer]) => JSON.stringify(answer) !== JSON.stringify(filledWith[name as keyof ProfileForm]),
    ),
  )

const sameLinks = (one: readonly SocialLink[], other: readonly SocialLink[]): boolean =>
  one.length === other.length && one.every(({ url }, index) => url === other[index]!.url)

const wordsOf = (name: string): string[] => name.trim().split(/\s+/)

/** What has to be saved. `persona` is null for as long as nobody has written one. */
export function changesOf(
  form: ProfileForm,
  persona: string | null,
  saved: SavedProfile,
): AccountProfilePatch {
  const changes: AccountProfilePatch = {}
  const [firstName = '', ...others] = wordsOf(form.name)
  // The account puts the name together from its words, so other blanks between them are no change.
  if ([firstName, ...others].join(' ') !== wordsOf(saved.name).join(' ')) {
    Object.assign(changes, { name: form.name.trim(), firstName, lastName: others.join(' ') })
  }
  if (form.company !== saved.company) changes.company_name = form.company
  if (form.designation !== saved.designation) changes.designation = form.designation
  // An age that is still being typed is not saved.
  if (form.age.trim() !== saved.age && isValidAge(form.age)) changes.age = Number(form.age)
  const referral = composeReferral({ category: form.referralChannel, specific: form.referralDetail })
  if (referral !== saved.referral) changes.referralChannel = referral
  if (!sameLinks(form.links, saved.links)) changes.social_links = form.links.map(({ url }) => url)
  if (persona !== null && persona.trim() !== saved.persona.trim()) changes.persona = persona.trim()
  return changes
}
