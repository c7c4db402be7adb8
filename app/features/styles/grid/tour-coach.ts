import { useState } from 'react'
import type { ToneWithApps } from '../../../../shared/tones/catalogue'
import { TOUR_STEP_INDEX } from '../../../tour/steps'
import { useTour } from '../../../tour/store'

interface Watch {
  /** What was there when the step began. */
  before: ReadonlySet<string>
  createdUid: string | null
}

/** The tour has a style made and given to an application. */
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
