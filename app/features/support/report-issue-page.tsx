import { Flag } from 'lucide-react'
import { EmptyPage } from '../../components/empty-page'

export function ReportIssuePage() {
  return (
    <EmptyPage title="Report an issue" icon={Flag}>
      You will be able to write to us from here. Until then, Feedback in the sidebar reaches us.
    </EmptyPage>
  )
}
