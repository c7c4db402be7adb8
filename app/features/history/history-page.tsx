import { History } from 'lucide-react'
import { EmptyPage } from '../../components/empty-page'

export function HistoryPage() {
  return (
    <EmptyPage title="History" icon={History}>
      Everything you dictate is kept on this device, and will be listed here.
    </EmptyPage>
  )
}
