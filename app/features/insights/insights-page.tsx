import { PageTitle } from '../../components/page-title'
import { TabPage } from '../../components/tab-page'

export function InsightsPage() {
  return (
    <TabPage>
      <PageTitle>Insights</PageTitle>
    </TabPage>
  )
}
