// The way through onboarding: seven steps, two of them with phases of their own, walked one place at a time.

export const STEPS = [
  'profile',
  'permissions',
  'mic-test',
  'language',
  'shortcuts',
  'learn',
  'ready',
] as const
export type Step = (typeof STEPS)[number]
export type ShortcutsPhase = 'primary' | 'secondary'
export type LearnPhase = 'email' | 'slack' | 'polish'

type Where =
  | { step: Exclude<Step, 'shortcuts' | 'learn'>; phase?: undefined }
  | { step: 'shortcuts'; phase: ShortcutsPhase }
  | { step: 'learn'; phase: LearnPhase }

type Place = Where & {
  /** The label of the button that leads to the next step. */
  continueLabel: string
  /** The picture beside the step, by its file name. */
  picture: string
}

export const PLACES: readonly Place[] = [
  { step: 'profile', continueLabel: 'Set up permissions', picture: 'profile' },
  { step: 'permissions', continueLabel: 'Check microphone', picture: 'permissions' },
  { step: 'mic-test', continueLabel: 'Choose language', picture: 'test_mic' },
  { step: 'language', continueLabel: 'Choose shortcut', picture: 'language_preference' },
  { step: 'shortcuts', phase: 'primary', continueLabel: 'Use this shortcut', picture: 'hold_to_talk_1' },
  {
    step: 'shortcuts',
    phase: 'secondary',
    continueLabel: 'See how it works',
    picture: 'Hands_free_double_tap',
  },
  { step: 'learn', phase: 'email', continueLabel: 'Next example', picture: 'Learn_email' },
  { step: 'learn', phase: 'slack', continueLabel: 'Next example', picture: 'learn_slack' },
  { step: 'learn', phase: 'polish', continueLabel: 'Finish setup', picture: 'learn_commands' },
  { step: 'ready', continueLabel: 'Start using Wembrix', picture: 'ready_finish_setup' },
]

/** How far somebody has come at this step, where signing in counts as the first part of the way. */
export const progressPercent = (step: Step): number => ((STEPS.indexOf(step) + 2) / STEPS.length) * 100

const CRUMBS: { key: string; label: string; steps: readonly Step[] }[] = [
  { key: 'sign-in', label: 'Sign In', steps: [] },
  { key: 'permissions', label: 'Permissions', steps: ['permissions', 'mic-test'] },
  { key: 'setup', label: 'Set Up', steps: ['language', 'shortcuts'] },
  { key: 'learn', label: 'Learn', steps: ['learn'] },
]

/** The steps that the header shows, with those that lie behind somebody at this one marked as done. */
export const crumbsAt = (step: Step) =>
  CRUMBS.map(({ key, label, steps }) => {
    const isBehind = steps.every((each) => STEPS.indexOf(each) < STEPS.indexOf(step))
    const status = steps.includes(step) ? 'current' : isBehind ? 'done' : 'upcoming'
    return { key, label, status } as const
  })
