import { AnimatePresence, MotionConfig, motion } from 'motion/react'
import { type ReactNode, useState } from 'react'
import { Combobox } from '../../../components/ui/combobox'
import { TextField } from '../../../components/ui/field'
import { isValidAge } from '../../../profile/age'
import { AgeDial } from '../../../profile/age-dial'
import { Blank } from '../../../profile/blank'
import { HEARD_CATEGORIES, specificSourcesOf } from '../../../profile/referral'
import { DESIGNATION_OPTIONS } from '../../../profile/roles'
import { StepBadge } from '../frame/step-badge'
import { StepHeading } from '../frame/step-heading'
import type { ProfileForm } from './profile-form'

const MAX_LENGTH = 100
const SPRING = { type: 'spring', stiffness: 320, damping: 30, mass: 0.7 } as const

interface ProfileStepProps {
  form: ProfileForm
  email: string
  isSaving: boolean
  onChange(answers: Partial<ProfileForm>): void
}

/** How far the sentence may go on: a name first, then an age, then the rest. */
function stageOf({ name, age }: ProfileForm): number {
  if (!name.trim()) return 0
  return isValidAge(age) ? 2 : 1
}

/** One sentence with blanks that grows while it is filled in. */
export function ProfileStep({ form, email, isSaving, onChange }: ProfileStepProps) {
  const [stage, setStage] = useState(() => stageOf(form))
  // What has appeared stays, whatever is cleared.
  if (stageOf(form) > stage) setStage(stageOf(form))
  const specificSources = specificSourcesOf(form.referralChannel)

  return (
    <>
      <StepBadge label="About you" />
      <StepHeading description="Helps Wembrix personalize recommendations for you.">
        Tell us about yourself
      </StepHeading>
      <Sentence>
        <Part key="name" label="I'm">
          <Blank size="large" text={form.name || 'Your name'}>
            <TextField
              aria-label="Your name"
              placeholder="Your name"
              autoComplete="name"
              maxLength={MAX_LENGTH}
              value={form.name}
              disabled={isSaving}
              onChange={({ target }) => onChange({ name: target.value })}
            />
          </Blank>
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
            <Blank size="large" text={form.company || 'Company name'}>
              <TextField
                aria-label="Company name"
                placeholder="Company name"
                autoComplete="organization"
                maxLength={MAX_LENGTH}
                value={form.company}
                disabled={isSaving}
                onChange={({ target }) => onChange({ company: target.value })}
              />
            </Blank>
          </Part>
        )}
        {stage >= 2 && (
          <Part key="role" label="as a">
            <Choice
              label="Role"
              value={form.designation}
              options={DESIGNATION_OPTIONS}
              disabled={isSaving}
              onChange={(designation) => onChange({ designation })}
            />
          </Part>
        )}
        {stage >= 2 && (
          <Part key="source" label="I discovered Wembrix through">
            <Choice
              label="Source"
              value={form.referralChannel}
              options={HEARD_CATEGORIES}
              disabled={isSaving}
              onChange={(referralChannel) => onChange({ referralChannel, referralDetail: '' })}
            />
          </Part>
        )}
        {stage >= 2 && specificSources.length > 0 && (
          <Part key="specific" label="more specifically">
            <Choice
              label="Source"
              value={form.referralDetail}
              options={specificSources}
              disabled={isSaving}
              onChange={(referralDetail) => onChange({ referralDetail })}
            />
          </Part>
        )}
      </Sentence>
    </>
  )
}

const Sentence = ({ children }: { children: ReactNode }) => (
  <MotionConfig reducedMotion="user" transition={SPRING}>
    <div className="flex max-w-[860px] flex-wrap items-center gap-x-3 gap-y-4 text-title text-ink">
      <AnimatePresence>{children}</AnimatePresence>
    </div>
  </MotionConfig>
)

/** Some words and the blank after them stay on one line. */
const Part = ({ label, children }: { label: string; children: ReactNode }) => (
  <motion.span
    initial={{ opacity: 0, y: 10, filter: 'blur(4px)' }}
    animate={{ opacity: 1, y: 0, filter: 'blur(0px)' }}
    exit={{ opacity: 0, y: 6 }}
    className="flex max-w-full items-center gap-3"
  >
    <span className="shrink-0">{label}</span>
    {children}
  </motion.span>
)

interface ChoiceProps {
  /** Also the placeholder. */
  label: string
  value: string
  options: readonly string[]
  disabled: boolean
  onChange(value: string): void
}

const Choice = ({ label, value, ...rest }: ChoiceProps) => (
  <Blank size="large" text={value || label}>
    <Combobox label={label} placeholder={label} value={value} maxLength={MAX_LENGTH} {...rest} />
  </Blank>
)
