import { PageTitle } from '../../components/page-title'
import { TabPage } from '../../components/tab-page'

export function ReportIssuePage() {
  return (
    <TabPage>
      <PageTitle>Report an issue</PageTitle>
    </TabPage>
  )
}
