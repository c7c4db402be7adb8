// The languages that Wembrix writes in, and the one the account has chosen.

import { useMutation } from '@tanstack/react-query'
import { readEach } from '../../../shared/backend/read'
import { type ApiFetch, buildHeaders, readData } from '../../../shared/backend/request'
import { backendUrl } from '../../../shared/build-settings'
import { useAccountInfo } from '../../api/account/hooks'
import { updateUser, useInvalidateAccountInfo } from '../../api/account/settings'
import { useAuthApiQuery } from '../../api/query'

export const LANGUAGE_LOCKED_MESSAGE = 'Finish or cancel the current dictation before changing the language.'

interface LanguageOption {
  label: string
  value: string
  /** The flag of a country, as an emoji. */
  flag?: string
}

const languageKeys = { all: ['languages'], list: () => ['languages', 'list'] }

const PRESETS_BY_REGION = {
  GB: ['English'],
  IN: [
    'Hindi',
    'Hinglish',
    'Marathi',
    'Telugu',
    'Tamil',
    'Kannada',
    'Malayalam',
    'Punjabi',
    'Gujarati',
    'Odia',
  ],
  PK: ['Urdu'],
  BD: ['Bengali'],
  ES: ['Spanish'],
  FR: ['French'],
  DE: ['German'],
  PT: ['Portuguese'],
  IT: ['Italian'],
  NL: ['Dutch'],
  RU: ['Russian'],
  JP: ['Japanese'],
  KR: ['Korean'],
  CN: ['Chinese'],
  SA: ['Arabic'],
}

const REGIONAL_A = 0x1f1e6
const flagOf = (region: string): string =>
  String.fromCodePoint(...[...region].map((letter) => REGIONAL_A + letter.charCodeAt(0) - 65))

/** The languages to choose from while the backend's list can't be read. */
export const LANGUAGE_PRESETS: LanguageOption[] = Object.entries(PRESETS_BY_REGION).flatMap(
  ([region, languages]) => languages.map((label) => ({ label, value: label, flag: flagOf(region) })),
)

async function fetchLanguages(apiFetch: ApiFetch): Promise<LanguageOption[] | null> {
  const response = await apiFetch(backendUrl('/languages'), { headers: buildHeaders() })
  if (!response.ok) return null
  const options = readEach(await readData(response), ({ label, value, flag }): LanguageOption | null =>
    typeof label === 'string' && typeof value === 'string'
      ? { label, value, ...(typeof flag === 'string' && { flag }) }
      : null,
  )
  return options.length > 0 ? options : null
}

/**
 * Reads the languages. An unreadable answer is a failure, because the list is kept for good: it is asked for again.
 */
async function readLanguages(apiFetch: ApiFetch): Promise<LanguageOption[]> {
  const languages = await fetchLanguages(apiFetch)
  if (!languages) throw new Error('The answer has no languages.')
  return languages
}

export function useLanguageOptions() {
  const query = useAuthApiQuery(languageKeys.list(), readLanguages, true, {
    staleTime: Number.POSITIVE_INFINITY,
  })
  return { ...query, data: query.data ?? LANGUAGE_PRESETS }
}

export function findLanguageOption(options: LanguageOption[], value: string): LanguageOption | undefined {
  const wanted = value.trim().toLowerCase()
  return options.find((option) => option.value.toLowerCase() === wanted)
}

export function useLanguage() {
  const query = useAccountInfo()
  return { ...query, data: query.data?.data.outputLanguage?.trim() || null }
}

export function useUpdateLanguage() {
  const invalidateAccount = useInvalidateAccountInfo()
  return useMutation({
    mutationFn: (outputLanguage: string) => updateUser({ outputLanguage }),
    // The account is read again after a failure, too: perhaps only the answer was lost, and texts come in the new
    // language.
    onSuccess: () => void invalidateAccount(),
  })
}
