import { webSiteUrl } from '../../../../shared/build-settings'

/** Shows the invoice of a payment on the web site. */
export async function openBillingRecord(uid: string): Promise<void> {
  const id = uid.trim()
  const url = webSiteUrl(`/billing-records/${encodeURIComponent(id)}`)
  if (!id || !URL.canParse(url)) return
  try {
    await window.conveyor.window.webOpenUrl(url)
  } catch {
    window.open(url, '_blank', 'noopener,noreferrer')
  }
}
