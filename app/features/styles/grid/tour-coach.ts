import { useState } from 'react'
import type { ToneWithApps } from '../../../../shared/tones/catalogue'
import { TOUR_STEP_INDEX } from '../../../tour/steps'
import { useTour } from '../../../tour/store'

interface Watch {
  /** The styles that there were when the step began. */
  before: ReadonlySet<string>
  createdUid: string | null
}

/** Follows the tour's step about styles, in which people make a style and give it to an application. */
export function useTourCoach(tones: readonly ToneWithApps[]) {
  const { isActive, currentStep, getStepStatus, markStepDone } = useTour()
  const isOnStep = isActive && currentStep === TOUR_STEP_INDEX.styles
  const [watch, setWatch] = useState<Watch | null>(null)

  if (isOnStep && !watch) setWatch({ before: new Set(tones.map(({ uid }) => uid)), createdUid: null })
  if (!isOnStep && watch) setWatch(null)
  const created = watch && !watch.createdUid && tones.find(({ uid }) => !watch.before.has(uid))
  if (isOnStep && created) setWatch({ ...watch, createdUid: created.uid })

  return {
    isOnStep,
    isCoaching: isOnStep && getStepStatus(TOUR_STEP_INDEX.styles) !== 'done',
    createdUid: watch?.createdUid ?? null,
    complete: () => markStepDone(TOUR_STEP_INDEX.styles),
  }
}
