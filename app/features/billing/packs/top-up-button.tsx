import type { ComponentProps } from 'react'
import { Button } from '../../../components/ui/button'
import { Tooltip } from '../../../components/ui/tooltip'
import { IS_PAYMENT_ENABLED, PAYMENT_DISABLED_TOOLTIP } from './packs'

/** Where nothing can be bought it stays, and says why. */
export function TopUpButton({ disabled, ...rest }: ComponentProps<typeof Button>) {
  const button = <Button {...rest} disabled={disabled || !IS_PAYMENT_ENABLED} />
  if (IS_PAYMENT_ENABLED) return button
  return (
    <Tooltip
      text={<span className="block max-w-[220px]">{PAYMENT_DISABLED_TOOLTIP}</span>}
      side="top"
      delay={150}
    >
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the only way to the reason by keyboard */}
      <span tabIndex={0} className="inline-flex cursor-not-allowed rounded-control">
        {button}
      </span>
    </Tooltip>
  )
}
