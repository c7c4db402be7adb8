/*
 * Shows the account tab, which holds nothing but its title.
 */
import { PageTitle } from '../../components/page-title'
import { TabPage } from '../../components/tab-page'

export function MyAccountPage() {
  return (
    <TabPage>
      <PageTitle>My Account</PageTitle>
    </TabPage>
  )
}
