// @vitest-environment happy-dom
import { act, render, screen } from '@testing-library/react'
import { expect, it } from 'vitest'
import { INITIAL_CREDIT_BALANCE_STATE } from '../../../../shared/credits/balance'
import { userKeys } from '../../../api/account/keys'
import { createQueryClient } from '../../../api/query'
import { applyMirroredSidebarUsage } from '../../../dictation/credit-balance'
import { markTranscriptionModeReconciled } from '../../../dictation/transcription-mode'
import { createSurroundings, playCore } from '../../../page.fixture'
import { TalkTimeCard } from './talk-time-card'

it('tells nobody that nothing is left while the core has still to say how much there is', () => {
  playCore({})
  // The card also shows placeholders while the mode is not settled. Settling it first leaves the
  // unknown balance as the only reason for them.
  markTranscriptionModeReconciled('soniox')
  const cache = createQueryClient()
  cache.setQueryData(userKeys.usage(), {})
  render(<TalkTimeCard firstName="Ada" isAccountOpen={false} isBesideTour={false} onSelect={() => {}} />, {
    wrapper: createSurroundings({ token: 'ada' }, cache),
  })
  expect(screen.queryByText('left')).toBeNull()

  // `initialized` is what ends the loading state. In Pro mode, 2850 wallet credits on top of the
  // initial state must read as 10 min; `act` lets React draw the change before the text is looked
  // up.
  const balance = { ...INITIAL_CREDIT_BALANCE_STATE, initialized: true, walletCredits: 2850 }
  act(() => applyMirroredSidebarUsage(balance))
  expect(screen.getByText('10 min')).toBeTruthy()
})
