import {
  getCloudSttAccess,
  getEverydayModeAccess,
  resolveEffectiveSttMode,
  resolveOverdrawnCredits,
  type SttMode,
} from '../../../shared/account/access'
import type { Usage } from '../../../shared/account/usage'
import type { ToneListItem, ToneWithApps } from '../../../shared/tones/catalogue'
import type { AccountDataResource } from './resources'
import type { RuntimeAccount } from './runtime-account'

export interface ToneOption {
  id: string
  label: string
  description: string
  promptKeywords: string[]
}

export interface UsageAccess {
  /** A load has completed, even when it brought no usage. */
  loaded: boolean
  canUseCloud: boolean
  cloudBlockedMessage: string | null
  canUseEveryday: boolean
  overdrawnCredits: number
  effectiveSttMode: SttMode
}

export interface AccountDataSnapshot {
  account: RuntimeAccount | null
  usage: UsageAccess
  tones: ToneOption[]
  hasAppToneMappings: boolean
}

/** What the backend gave, and when. */
interface LoadedAccountData {
  account: RuntimeAccount | null
  usage: { loaded: boolean; record: Usage | null }
  tones: ToneOption[]
  tonesWithApps: ToneWithApps[]
  fetchedAt: Record<AccountDataResource, number | null>
}

export const emptyAccountData = (): LoadedAccountData => ({
  account: null,
  usage: { loaded: false, record: null },
  tones: [],
  tonesWithApps: [],
  fetchedAt: { account: null, usage: null, tones: null },
})

/** The account as takes need it. */
export function buildSnapshot({
  account,
  usage,
  tones,
  tonesWithApps,
}: LoadedAccountData): AccountDataSnapshot {
  const cloud = getCloudSttAccess(usage.record)
  return {
    account,
    usage: {
      loaded: usage.loaded,
      canUseCloud: cloud.canUseCloud,
      cloudBlockedMessage: cloud.toastMessage,
      canUseEveryday: getEverydayModeAccess(usage.record).canUseEveryday,
      overdrawnCredits: resolveOverdrawnCredits(usage.record),
      effectiveSttMode: resolveEffectiveSttMode(account?.sttModel, usage.record),
    },
    tones,
    hasAppToneMappings: tonesWithApps.length > 0,
  }
}

export function toToneOptions(list: ToneListItem[]): ToneOption[] {
  return list
    .map((tone) => ({
      id: tone.id.trim(),
      label: tone.label.trim(),
      description: tone.description?.trim() ?? '',
      promptKeywords: tone.promptKeywords ?? [],
    }))
    .filter((tone) => tone.id && tone.label)
}
