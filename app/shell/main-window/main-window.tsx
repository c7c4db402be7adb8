import { DashboardPage } from '../../features/home/dashboard-page'

export function MainWindow(_: { onLogout(): void }) {
  return <DashboardPage />
}
