import { BookA } from 'lucide-react'
import { EmptyPage } from '../../components/empty-page'

export function DictionaryPage() {
  return (
    <EmptyPage title="Dictionary" icon={BookA}>
      Names and words that Wembrix should always spell your way will live here.
    </EmptyPage>
  )
}
