/*
 * Draws the permissions step as two cards whose state, text and button behaviour are worked out on
 * each render from one permissions snapshot. The component keeps no state of its own: its props
 * have the shape of what usePermissionRequests returns, so the hook's result can be spread into
 * it. A card's button hands that card's kind to request, and the new standing comes back through a
 * later snapshot.
 */
import { Mic, TextCursorInput } from 'lucide-react'
import { findKeyLimit, findMissingService } from '../../../dictation/permissions'
import { StepBadge } from '../frame/step-badge'
import { StepHeading } from '../frame/step-heading'
import { PermissionCard } from './permission-card'
import { permissionState, type usePermissionRequests } from './requests'

type PermissionsStepProps = Pick<
  ReturnType<typeof usePermissionRequests>,
  'permissions' | 'isLoading' | 'busyKind' | 'request'
>

export function PermissionsStep({ permissions, isLoading, busyKind, request }: PermissionsStepProps) {
  // A key limit outranks the accessibility status: the card then reads 'missing' even when the
  // status is 'granted', and shows the limit's text.
  const keyLimit = findKeyLimit(permissions)
  const cards = [
    {
      kind: 'microphone',
      icon: Mic,
      title: 'Microphone access',
      description: "Used while you're dictating.",
      state: permissionState(permissions, 'microphone'),
      opensSystemSettings: permissions !== null && !permissions.microphone.canRequest,
    },
    {
      kind: 'accessibility',
      icon: TextCursorInput,
      title: 'Accessibility permission',
      description:
        keyLimit?.text ??
        "Lets Wembrix place text where you're writing, and read what stands around it to get names and style right.",
      state: keyLimit ? 'missing' : permissionState(permissions, 'accessibility'),
      opensSystemSettings: !keyLimit,
      help: findMissingService(permissions) ?? (keyLimit?.isAllowable ? undefined : keyLimit?.text),
    },
  ] as const
  // isLoading marks both cards as loading, busyKind just the one that was asked for.
  return (
    <>
      <StepBadge number={2} label="Permissions" />
      <StepHeading description="Wembrix needs your microphone to hear you, and Accessibility permission to place text where you're writing.">
        Two permissions.
        <br />
        Then you're ready to talk.
      </StepHeading>
      <ul className="flex max-w-[640px] flex-col gap-3 short:gap-2">
        {cards.map(({ kind, ...card }) => (
          <PermissionCard
            key={kind}
            {...card}
            isLoading={isLoading || busyKind === kind}
            onAllow={() => void request(kind)}
          />
        ))}
      </ul>
    </>
  )
}
