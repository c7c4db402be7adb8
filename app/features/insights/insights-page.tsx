import { TrendingUp } from 'lucide-react'
import { EmptyPage } from '../../components/empty-page'

export function InsightsPage() {
  return (
    <EmptyPage title="Insights" icon={TrendingUp}>
      How much you dictate, and the time it saves you, will show here.
    </EmptyPage>
  )
}
