import { type AccountInfo, normalizeAccountInfo } from '../../../shared/account/info'

/** The signed-in user's account as the auth service has it; null when signed out. */
export async function fetchAccountInfo(): Promise<AccountInfo | null> {
  return normalizeAccountInfo(await window.getUser?.())
}
