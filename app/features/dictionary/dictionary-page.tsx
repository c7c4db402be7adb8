import { PageTitle } from '../../components/page-title'
import { TabPage } from '../../components/tab-page'

export function DictionaryPage() {
  return (
    <TabPage>
      <PageTitle>Dictionary</PageTitle>
    </TabPage>
  )
}
