/*
 * Draws a row for each permission, with a switch or, on Linux, a plain label where there is
 * nothing to switch. The hook supplies the permissions, the request that is running and the press.
 * The missing service and the key limit are worked out from the same permissions and concern the
 * accessibility row alone: the first becomes its error, the second replaces its hint.
 */
import { Check } from 'lucide-react'
import type { PermissionKind } from '../../../../main/ipc/schemas'
import { SettingsCard, SettingsRow } from '../../../components/settings-row'
import { THIS_COMPUTER } from '../../../components/this-computer'
import { Switch } from '../../../components/ui/switch'
import { findKeyLimit, findMissingService } from '../../../dictation/permissions'
import { SectionPicture } from '../section-picture'
import { PERMISSION_KINDS, usePermissionSwitches } from './use-permission-switches'

/**
 * The Record type demands an entry for each PermissionKind, so a new kind does not compile until
 * it has its texts here.
 */
const TEXTS: Record<PermissionKind, { title: string; hint: string }> = {
  microphone: { title: 'Microphone access', hint: "Used while you're dictating." },
  accessibility: {
    title: 'Accessibility permission',
    hint: "Lets Wembrix place text where you're writing, and read what stands around it to get names and style right.",
  },
  speech: { title: 'Speech recognition', hint: `Used by Basic to transcribe on your ${THIS_COMPUTER}.` },
}

export function PermissionsSection() {
  const { permissions, loading, running, press } = usePermissionSwitches()
  const isLinux = permissions?.platform === 'linux'
  const missingService = findMissingService(permissions)
  const keyLimit = findKeyLimit(permissions)
  return (
    <>
      <SettingsCard>
        {PERMISSION_KINDS.map((kind) => {
          const { title, hint } = TEXTS[kind]
          // Undefined until the permissions are there, which counts as not granted.
          const status = permissions?.[kind].status
          const missing = kind === 'accessibility' ? missingService : undefined
          const limit = kind === 'accessibility' ? keyLimit : undefined
          // A key limit outweighs a granted status. On Linux, a granted accessibility permission
          // with a limit that is not allowable, and no service missing, gives false here and the
          // label "In some programs". If the limit is allowable, the switch stays, shown as off,
          // so that it can still be pressed. On other platforms the switch stays in every case.
          const isGranted = status === 'granted' && !limit
          return (
            <SettingsRow
              key={kind}
              title={title}
              titleId={`permission-${kind}`}
              hint={limit?.text ?? hint}
              error={missing}
            >
              {isLinux && (isGranted || missing || limit?.isAllowable === false) ? (
                <Standing as={isGranted ? 'Allowed' : missing ? 'Missing' : 'In some programs'} />
              ) : (
                <Switch
                  labelledBy={`permission-${kind}`}
                  checked={isGranted}
                  loading={loading || running === kind}
                  onChange={() => void press(kind)}
                />
              )}
            </SettingsRow>
          )
        })}
      </SettingsCard>
      <SectionPicture name="permissions" />
    </>
  )
}

/** Tells how a permission stands where there is nothing to switch. */
const Standing = ({ as }: { as: 'Allowed' | 'Missing' | 'In some programs' }) =>
  as === 'Allowed' ? (
    <span className="inline-flex items-center gap-1.5 rounded-pill bg-accent-soft px-3 py-1 text-caption font-medium text-accent-strong">
      <Check className="size-3.5" strokeWidth={3} aria-hidden />
      {as}
    </span>
  ) : (
    <span
      className={`rounded-pill px-3 py-1 text-caption font-medium text-ink ${as === 'Missing' ? 'bg-danger-soft' : 'bg-ink/5'}`}
    >
      {as}
    </span>
  )
