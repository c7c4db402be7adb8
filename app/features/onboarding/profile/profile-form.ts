/*
 * Keeps the profile answers in local state, fills them from the account and writes them back.
 * Whenever the account data changes, an effect merges it into the form. Saving goes the other way:
 * the age is checked, toAccountFields turns the form into account fields, and after a successful
 * update the account info is invalidated.
 */
import { useEffect, useRef, useState } from 'react'
import type { AccountInfo } from '../../../../shared/account/info'
import { useAccountInfo } from '../../../api/account/hooks'
import { updateUser, useInvalidateAccountInfo } from '../../../api/account/settings'
import { UserFacingError } from '../../../api/errors'
import { AGE_DEFAULT, isValidAge } from '../../../profile/age'
import type { ProfileAnswers } from '../../../profile/attributes'
import { composeReferral } from '../../../profile/referral'

/** The answers as they stand in the form. */
export interface ProfileForm extends ProfileAnswers {
  name: string
}

const EMPTY: ProfileForm = {
  name: '',
  age: AGE_DEFAULT,
  company: '',
  designation: '',
  referralChannel: '',
  referralDetail: '',
}

/** The fields of the account that the answers change. What was left blank stays there as it is. */
export function toAccountFields(form: ProfileForm): Record<string, unknown> {
  // 'One Two Three' gives the first name 'One' and the last name 'Two Three'. A blank name gives
  // an empty first name, and the spread below then adds no name fields.
  const [firstName = '', ...others] = form.name.trim().split(/\s+/)
  const company = form.company.trim()
  const designation = form.designation.trim()
  const referral = composeReferral({ category: form.referralChannel, specific: form.referralDetail })
  return {
    ...(firstName && { name: form.name.trim(), firstName, lastName: others.join(' ') }),
    age: Number(form.age),
    ...(company && { company_name: company }),
    ...(designation && { designation }),
    ...(referral && { referralChannel: referral }),
  }
}

/**
 * Empty name parts are dropped before joining, so a lone first name gets no stray space.
 */
const nameOf = ({ user, data }: AccountInfo): string =>
  user.name.trim() || [data.firstName, data.lastName].filter(Boolean).join(' ').trim()

/**
 * The form, filled with what the account knows already. An answer that somebody has given is never overwritten with
 * it.
 */
export function useProfileForm() {
  const { data: account } = useAccountInfo()
  const invalidateAccount = useInvalidateAccountInfo()
  const [form, setForm] = useState(EMPTY)
  // The age starts from a default, so being blank cannot tell whether it is still open. This flag
  // lets the first age known to the account in and keeps later ones out.
  const hasAge = useRef(false)

  useEffect(() => {
    if (!account) return
    const { age, company_name = '', designation = '' } = account.data
    // Worked out before setForm, since its updater may run after the flag has changed.
    const knownAge = hasAge.current ? undefined : age?.toString()
    hasAge.current ||= knownAge !== undefined
    setForm((current) => ({
      ...current,
      name: current.name || nameOf(account),
      age: knownAge ?? current.age,
      company: current.company || company_name,
      designation: current.designation || designation,
    }))
  }, [account])

  return {
    form,
    email: account?.user.email ?? '',
    onChange: (answers: Partial<ProfileForm>) => setForm((current) => ({ ...current, ...answers })),
    async save(): Promise<void> {
      // Thrown before anything is sent, so an invalid age leaves the account untouched.
      if (!isValidAge(form.age)) throw new UserFacingError('You need to be 18 or older to use Wembrix.')
      const { ok, message } = await updateUser(toAccountFields(form))
      if (!ok) throw new Error(message)
      void invalidateAccount()
    },
  }
}
