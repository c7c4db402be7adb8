import { Palette } from 'lucide-react'
import { EmptyPage } from '../../components/empty-page'

export function StylesPage() {
  return (
    <EmptyPage title="Styles" icon={Palette}>
      The styles that Wembrix writes in will be yours to shape here. The widget lets you choose one now.
    </EmptyPage>
  )
}
