import type { ComponentProps } from 'react'
import { Button } from '../../../components/ui/button'
import { Tooltip } from '../../../components/ui/tooltip'
import { IS_PAYMENT_ENABLED, PAYMENT_DISABLED_TOOLTIP } from './packs'

/**
 * A button that keeps the keyboard while it is disabled, so that it can say why, and be pressed again when a checkout
 * has opened.
 */
export function TopUpButton({ disabled, onClick, ...rest }: ComponentProps<typeof Button>) {
  const isOff = disabled || !IS_PAYMENT_ENABLED
  const button = <Button {...rest} aria-disabled={isOff} onClick={isOff ? undefined : onClick} />
  if (IS_PAYMENT_ENABLED) return button
  return (
    <Tooltip
      text={<span className="block max-w-[220px]">{PAYMENT_DISABLED_TOOLTIP}</span>}
      side="top"
      delay={150}
    >
      {button}
    </Tooltip>
  )
}
