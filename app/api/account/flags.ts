import {
  asRecord,
  type Fields,
  finiteOrNull,
  textOrEmpty,
  textOrNull,
  texts,
} from '../../../shared/backend/read'
import { buildHeaders, readData } from '../../../shared/backend/request'
import { backendUrl, settings } from '../../../shared/build-settings'
import { recallJson, remember } from '../../storage'
import { invokeAuthFetch } from '../transport'

const ADMIN_FLAG_NAMES = ['referralProgram', 'creditBanner', 'bubbleWidget'] as const
type AdminFlagName = (typeof ADMIN_FLAG_NAMES)[number]

const REFERRAL_PROGRAM_FLAG_CACHE_KEY = 'wembrix.referralProgramFlag'

interface AdminFeatureFlag {
  key: string
  description: string
  enabled: boolean
  updatedAt: string | null
}

/** A flag can be read without a session: the core adds the client key. */
async function fetchAdminFlag(name: AdminFlagName): Promise<(AdminFeatureFlag & { data: Fields }) | null> {
  if (!ADMIN_FLAG_NAMES.includes(name) || !settings.backendUrl.trim()) return null
  try {
    const response = await invokeAuthFetch(backendUrl(`/admin/feature-flags/${name}`), {
      headers: buildHeaders(),
    })
    const data = response.ok ? asRecord(await readData(response)) : null
    if (typeof data?.enabled !== 'boolean') return null
    return {
      key: typeof data.key === 'string' ? data.key : name,
      description: textOrEmpty(data.description),
      enabled: data.enabled,
      updatedAt: textOrNull(data.updatedAt),
      data,
    }
  } catch {
    return null
  }
}

async function readFlag<T extends object>(name: AdminFlagName, more: (data: Fields) => T) {
  const flag = await fetchAdminFlag(name)
  if (!flag) return null
  const { data, ...common } = flag
  return { ...common, ...more(data) }
}

const fetchReferralProgramFlag = () => readFlag('referralProgram', () => ({}))

export const fetchCreditBannerFlag = () =>
  readFlag('creditBanner', (data) => ({
    graceDaysAfterExpiry: Math.max(0, Math.floor(finiteOrNull(data.graceDaysAfterExpiry) ?? 1)),
  }))

export const fetchBubbleWidgetFlag = () =>
  readFlag('bubbleWidget', (data) => ({ domains: texts(data.domains).map((domain) => domain.trim()) }))

/**
 * Reads whether the referral programme runs, and keeps a copy, so that the next start can show its entry before any
 * request. The copy also stands for an answer that was lost: that does not end the programme.
 */
export async function loadReferralProgramFlag(): Promise<AdminFeatureFlag | null> {
  const flag = await fetchReferralProgramFlag()
  if (!flag) return readCachedReferralProgramFlag() ?? null
  remember(REFERRAL_PROGRAM_FLAG_CACHE_KEY, JSON.stringify(flag))
  return flag
}

export function readCachedReferralProgramFlag(): AdminFeatureFlag | undefined {
  const flag = asRecord(recallJson(REFERRAL_PROGRAM_FLAG_CACHE_KEY))
  return typeof flag?.enabled === 'boolean' ? (flag as unknown as AdminFeatureFlag) : undefined
}
