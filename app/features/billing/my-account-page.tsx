import { User } from 'lucide-react'
import { EmptyPage } from '../../components/empty-page'

export function MyAccountPage() {
  return (
    <EmptyPage title="My Account" icon={User}>
      Your plan, your usage and your bills will be here.
    </EmptyPage>
  )
}
