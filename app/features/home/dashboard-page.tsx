import { PageTitle } from '../../components/page-title'
import { TabPage } from '../../components/tab-page'

export function DashboardPage() {
  return (
    <TabPage>
      <PageTitle>Home</PageTitle>
    </TabPage>
  )
}
