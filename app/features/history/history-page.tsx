import { PageTitle } from '../../components/page-title'
import { TabPage } from '../../components/tab-page'

export function HistoryPage() {
  return (
    <TabPage>
      <PageTitle>History</PageTitle>
    </TabPage>
  )
}
