import { useEffect, useEffectEvent, useState } from 'react'
import {
  type CorrectionPair,
  correctionPairLabel,
  DICTIONARY_CORRECTION_PROMPT,
} from '../../../shared/dictionary/correction'
import { createCorrectionOffers } from '../../../shared/dictionary/offers'
import { useAnalytics } from '../../analytics/use-analytics'
import { useCreateDictionaryEntry, useDictionary } from '../../api/dictionary/hooks'
import { useAuth } from '../../api/session/auth'
import { showActionToast, showErrorToast } from '../../components/ui/toasts'
import { useWidgetCommands } from '../../dictation/widget-commands'
import { startOwnWindowPasteWatch } from './own-window-watch'

const { promptMs: PROMPT_MS } = DICTIONARY_CORRECTION_PROMPT
const DUPLICATE = 409

/** Whether the corrected text stood in another program or in this window. */
type Source = 'external_app' | 'own_window'

const runtime = () => window.conveyor.dictationRuntime

/** Whether this window shows the question. It does where the user is looking at it; otherwise the widget does. */
const inOwnWindow = (source: Source): boolean => source === 'own_window' || document.hasFocus()

function showAddPrompt(pair: CorrectionPair, source: Source, actionId: string, add: () => void): void {
  const label = correctionPairLabel(pair)
  if (inOwnWindow(source)) {
    showActionToast(`Add "${label}" to your dictionary?`, {
      actionLabel: 'Add to dictionary',
      onAction: add,
      duration: PROMPT_MS,
    })
    return
  }
  const card = { title: 'Add to your dictionary?', subtitle: label, actionId, dismissAfterMs: PROMPT_MS }
  void runtime()
    .showWidgetActionCard(card)
    .catch(() => {})
}

function showFailureNotice(message: string, source: Source): void {
  if (inOwnWindow(source)) showErrorToast(message)
  else
    void runtime()
      .showWidgetToast({ message })
      .catch(() => {})
}

/** Offers to remember the words that somebody put right after they were dictated. */
export function DictionaryCorrectionSuggestions() {
  const { apiFetch, isAuthenticated } = useAuth()
  const { capture } = useAnalytics()
  const { data: dictionary = [] } = useDictionary({ apiFetch, enabled: isAuthenticated })
  const { mutateAsync: create } = useCreateDictionaryEntry()
  const [offers] = useState(() => createCorrectionOffers(() => crypto.randomUUID()))

  async function add(actionId: string, source: Source): Promise<void> {
    const pair = offers.accept(actionId)
    if (!pair) return
    const result = await create(pair)
    if (result.ok) capture('dictionary_entry_created', { source: 'auto_correction', trigger: source })
    else if (result.status !== DUPLICATE) {
      showFailureNotice(`Couldn't add "${correctionPairLabel(pair)}" to your dictionary`, source)
    }
  }

  useWidgetCommands(({ action, overlayActionId }) => {
    if (action !== 'overlay-action' || typeof overlayActionId !== 'string') return
    // The widget asks only about other programs.
    void add(overlayActionId, 'external_app').catch(() => {})
  })

  const handleEdit = useEffectEvent((original: string, edited: string, source: Source) => {
    if (!isAuthenticated) return
    const words = dictionary.map(({ from }) => from)
    for (const { pair, actionId } of offers.offer(offers.find(original, edited), words)) {
      capture('dictionary_correction_suggested', { trigger: source })
      // No message is shown while there is no connection, because the transport has said so itself.
      showAddPrompt(pair, source, actionId, () => void add(actionId, source).catch(() => {}))
    }
  })

  useEffect(() => {
    const { dictionaryCorrection } = window.conveyor
    let stopWatch = () => {}
    const subscriptions = [
      dictionaryCorrection.onPasteEdited(({ original, edited }) =>
        handleEdit(original, edited, 'external_app'),
      ),
      dictionaryCorrection.onOwnWindowPaste(({ text }) => {
        stopWatch()
        stopWatch = startOwnWindowPasteWatch(text, (original, edited) =>
          handleEdit(original, edited, 'own_window'),
        )
      }),
    ]
    return () => {
      for (const unsubscribe of subscriptions) unsubscribe()
      stopWatch()
    }
  }, [])
  return null
}
