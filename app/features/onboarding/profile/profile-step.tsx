/*
 * Draws the profile questions as one sentence of labelled blanks that lengthens as the earlier
 * ones are filled in. The answers belong to the parent: the answer controls pass a partial form to
 * `onChange`, and the result comes back through `form`. The only state kept here is the stage,
 * which is raised from the form during render and never lowered while the step is mounted.
 * `Sentence` animates the blanks as they come and go, and `Part` ties each label to its blank.
 */
import { AnimatePresence, MotionConfig, motion } from 'motion/react'
import { type ReactNode, useState } from 'react'
import { TextField } from '../../../components/ui/field'
import { isValidAge } from '../../../profile/age'
import { AgeDial } from '../../../profile/age-dial'
import { RoleAnswer, SourceAnswer, SpecificSourceAnswer, TextAnswer } from '../../../profile/answers'
import { Blank } from '../../../profile/blank'
import { specificSourcesOf } from '../../../profile/referral'
import { StepBadge } from '../frame/step-badge'
import { StepHeading } from '../frame/step-heading'
import type { ProfileForm } from './profile-form'

/**
 * `as const` keeps `type` as the literal 'spring'; widened to a string it would no longer fit the
 * type of a transition.
 */
const SPRING = { type: 'spring', stiffness: 320, damping: 30, mass: 0.7 } as const

interface ProfileStepProps {
  form: ProfileForm
  email: string
  isSaving: boolean
  /**
   * Gets only the answers that changed, such as `{ age }`, so the owner has to merge them into the
   * form.
   */
  onChange(answers: Partial<ProfileForm>): void
}

/** How much of the sentence is shown: it asks for a name first, then for an age, then for the rest. */
function stageOf({ name, age }: ProfileForm): number {
  // A name made of spaces counts as missing, so it gives 0 even beside a valid age. A real name
  // gives 1 until the age is valid, then 2.
  if (!name.trim()) return 0
  return isValidAge(age) ? 2 : 1
}

/** One sentence with blanks that grows while it is filled in. */
export function ProfileStep({ form, email, isSaving, onChange }: ProfileStepProps) {
  // A form that already has a name and a valid age starts at 2, so the whole sentence is there on
  // the first render. Raising the stage during render makes React render again at once; the strict
  // comparison ends that, since after a step to 2 the next pass asks whether 2 > 2.
  const [stage, setStage] = useState(() => stageOf(form))
  // What has appeared stays, even when an earlier answer is cleared.
  if (stageOf(form) > stage) setStage(stageOf(form))
  // This follows the current channel and is not remembered like the stage, so the last blank
  // leaves again when a channel without specific sources is picked.
  const hasSpecificSources = specificSourcesOf(form.referralChannel).length > 0
  const look = { size: 'large', disabled: isSaving } as const

  // The parts are direct children of `Sentence` with fixed keys, because AnimatePresence tells by
  // the key which child has gone and must still play its exit.
  return (
    <>
      <StepBadge label="About you" />
      <StepHeading description="Helps Wembrix personalize recommendations for you.">
        Tell us about yourself
      </StepHeading>
      <Sentence>
        <Part key="name" label="I'm">
          <TextAnswer
            {...look}
            label="Your name"
            autoComplete="name"
            value={form.name}
            onChange={(name) => onChange({ name })}
          />
        </Part>
        <Part key="email" label="and my email is">
          <Blank size="large" text={email || '-'}>
            <TextField aria-label="Your email" type="email" placeholder="-" value={email} readOnly disabled />
          </Blank>
        </Part>
        {stage >= 1 && (
          <Part key="age" label="my age is">
            <AgeDial
              value={form.age}
              disabled={isSaving}
              onChange={(age) => onChange({ age })}
              className="h-10! text-lead"
            />
          </Part>
        )}
        {stage >= 2 && (
          <Part key="company" label="I work at">
            <TextAnswer
              {...look}
              label="Company name"
              autoComplete="organization"
              value={form.company}
              onChange={(company) => onChange({ company })}
            />
          </Part>
        )}
        {stage >= 2 && (
          <Part key="role" label="as a">
            <RoleAnswer {...look} answers={form} onChange={onChange} />
          </Part>
        )}
        {stage >= 2 && (
          <Part key="source" label="I discovered Wembrix through">
            <SourceAnswer {...look} answers={form} onChange={onChange} />
          </Part>
        )}
        {stage >= 2 && hasSpecificSources && (
          <Part key="specific" label="more specifically">
            <SpecificSourceAnswer {...look} answers={form} onChange={onChange} />
          </Part>
        )}
      </Sentence>
    </>
  )
}

/**
 * `MotionConfig` hands the spring to the parts, which name no transition themselves. With reduced
 * motion set on the system, the vertical shift is dropped while the opacity still fades.
 */
const Sentence = ({ children }: { children: ReactNode }) => (
  <MotionConfig reducedMotion="user" transition={SPRING}>
    <div className="flex max-w-[860px] flex-wrap items-center gap-x-3 gap-y-4 text-title text-ink">
      <AnimatePresence>{children}</AnimatePresence>
    </div>
  </MotionConfig>
)

/** Keeps some words and the blank after them on one line. */
const Part = ({ label, children }: { label: string; children: ReactNode }) => (
  <motion.span
    initial={{ opacity: 0, y: 10, filter: 'blur(4px)' }}
    animate={{ opacity: 1, y: 0, filter: 'blur(0px)' }}
    exit={{ opacity: 0, y: 6 }}
    // The blur needs some space around it, or the web engine leaves traces of it there.
    className="-m-2 flex max-w-[calc(100%+1rem)] items-center gap-3 p-2"
  >
    <span className="shrink-0">{label}</span>
    {children}
  </motion.span>
)
