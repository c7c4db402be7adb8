// The blanks in which somebody tells about themselves, in the same words wherever they are asked.

import { Combobox } from '../components/ui/combobox'
import { TextField } from '../components/ui/field'
import type { ProfileAnswers } from './attributes'
import { Blank } from './blank'
import { HEARD_CATEGORIES, specificSourcesOf } from './referral'
import { DESIGNATION_OPTIONS } from './roles'

const MAX_LENGTH = 100

interface AnswerProps {
  label: string
  value: string
  size?: 'medium' | 'large'
  disabled?: boolean
  onChange(value: string): void
}

interface TextAnswerProps extends AnswerProps {
  placeholder?: string
  /** What the system may fill in by itself. */
  autoComplete?: string
}

export const TextAnswer = (props: TextAnswerProps) => {
  const { label, value, size, disabled, onChange, placeholder = label, autoComplete = 'off' } = props
  return (
    <Blank size={size} text={value || placeholder}>
      <TextField
        aria-label={label}
        placeholder={placeholder}
        autoComplete={autoComplete}
        maxLength={MAX_LENGTH}
        value={value}
        disabled={disabled}
        onChange={({ target }) => onChange(target.value)}
      />
    </Blank>
  )
}

/** A blank with a list of answers, whose label is also its placeholder. */
const Choice = ({ label, value, size, ...rest }: AnswerProps & { options: readonly string[] }) => (
  <Blank size={size} text={value || label}>
    <Combobox label={label} placeholder={label} value={value} maxLength={MAX_LENGTH} {...rest} />
  </Blank>
)

interface ProfileAnswerProps extends Pick<AnswerProps, 'size' | 'disabled'> {
  answers: ProfileAnswers
  onChange(changes: Partial<ProfileAnswers>): void
}

export const RoleAnswer = ({ answers, onChange, ...rest }: ProfileAnswerProps) => (
  <Choice
    label="Role"
    value={answers.designation}
    options={DESIGNATION_OPTIONS}
    onChange={(designation) => onChange({ designation })}
    {...rest}
  />
)

export const SourceAnswer = ({ answers, onChange, ...rest }: ProfileAnswerProps) => (
  <Choice
    label="Source"
    value={answers.referralChannel}
    options={HEARD_CATEGORIES}
    onChange={(referralChannel) => onChange({ referralChannel, referralDetail: '' })}
    {...rest}
  />
)

/** The closer answer, for a source of which `specificSourcesOf` has some. */
export const SpecificSourceAnswer = ({ answers, onChange, ...rest }: ProfileAnswerProps) => (
  <Choice
    label="Source"
    value={answers.referralDetail}
    options={specificSourcesOf(answers.referralChannel)}
    onChange={(referralDetail) => onChange({ referralDetail })}
    {...rest}
  />
)
