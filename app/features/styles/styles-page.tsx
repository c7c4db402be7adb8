import { PageTitle } from '../../components/page-title'
import { TabPage } from '../../components/tab-page'

export function StylesPage() {
  return (
    <TabPage>
      <PageTitle>Styles</PageTitle>
    </TabPage>
  )
}
