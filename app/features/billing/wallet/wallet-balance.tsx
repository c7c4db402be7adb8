/*
 * Shows the talk time of a wallet as a large figure with one changing line below it. The signed
 * balance goes through useBalanceChanges, whose direction decides which way the figures slide and
 * whose notice takes over the line for a while. Credits become time through the wallet's own rate
 * and mode, so the headline and the notice speak the same unit. Until the wallet is loaded, a
 * placeholder of the same height stands in. With reduced motion the content still changes, but
 * without the slides and fades.
 */
import { Zap } from 'lucide-react'
import { AnimatePresence, motion, useReducedMotion } from 'motion/react'
import {
  creditsToTalkTimeSeconds,
  formatTalkTime,
  PRO_CREDIT_MULTIPLIER,
  splitTalkTime,
} from '../../../../shared/credits/talk-time'
import { useBalanceChanges } from './balance-changes'
import type { WalletMeter } from './meter'

const EASE_OUT_EXPO = [0.16, 1, 0.3, 1] as const
const OVERDRAWN = 'text-[#ff8a8a]'

interface TalkTimeHeadlineProps {
  seconds: number
  isOverdrawn: boolean
}

/**
 * Units serve as keys, so a split must not contain the same unit twice. whitespace-pre keeps the
 * space between a number and its unit.
 */
function TalkTimeHeadline({ seconds, isOverdrawn }: TalkTimeHeadlineProps) {
  return (
    <span className={`flex gap-2.5 whitespace-pre tabular-nums ${isOverdrawn ? OVERDRAWN : 'text-white'}`}>
      {splitTalkTime(seconds).map(({ value, unit }) => (
        <span key={unit}>
          {value}
          <span className={`text-title font-medium ${isOverdrawn ? 'text-[#ff8a8a]/70' : 'text-white/55'}`}>
            {' '}
            {unit}
          </span>
        </span>
      ))}
    </span>
  )
}

interface WalletBalanceProps {
  wallet: WalletMeter
  /** Whether the pointer rests on the button that would fill the wallet. */
  isInviting?: boolean
}

/** The talk time in the wallet. The line below it tells what comes in while somebody looks. */
export function WalletBalance({ wallet, isInviting = false }: WalletBalanceProps) {
  const { isLoaded, talkTimeSeconds, signedBalance, overdrawnBy, secondsPerCredit, mode } = wallet
  // Null while loading keeps the wallet's placeholder figures out of the history, so the first
  // real balance is a starting point and not a rise. The hook has to run before the early return
  // below, as hooks must be called in the same order on each render.
  const { direction, notice } = useBalanceChanges(isLoaded ? signedBalance : null)
  const isInstant = useReducedMotion()
  if (!isLoaded) return <BalancePlaceholder />

  const isOverdrawn = signedBalance < 0
  // Uses the mode in force unless told otherwise; the overdrawn line asks for pro time whatever
  // the mode is.
  const asTalkTime = (credits: number, inMode = mode) =>
    formatTalkTime(creditsToTalkTimeSeconds(credits, secondsPerCredit, inMode))
  // A rise gives 1, so the new figure comes from below and the old one leaves upwards; a fall
  // gives -1 and turns both around.
  const away = direction === 'up' ? 1 : -1
  // A notice wins over the debt. When a wallet goes from -200 to -50, the line first tells of the
  // 150 that came in, and only once the notice is cleared does it say that 50 are still overdrawn.
  const line = notice
    ? { key: 'notice', look: 'text-accent', text: `+${asTalkTime(notice.amount)} added` }
    : isOverdrawn
      ? { key: 'overdrawn', look: OVERDRAWN, text: `${asTalkTime(overdrawnBy, 'pro')} overdrawn` }
      : { key: 'rates', look: 'text-white/60', text: `Basic 1× · Pro ${PRO_CREDIT_MULTIPLIER}× usage` }

  // The data attribute is what isWalletInSight searches for, and the placeholder lacks it, so a
  // loading wallet counts as out of sight. The headline is keyed by its formatted text, so a
  // change too small to alter that text moves nothing.
  return (
    <div data-wallet-balance="" className="flex min-w-0 items-center gap-4">
      <BoltTile className={isOverdrawn ? OVERDRAWN : 'text-accent'}>
        <motion.span
          key={notice?.id ?? 0}
          initial={notice && !isInstant ? { scale: 1.4 } : false}
          animate={{ scale: 1 }}
          transition={{ duration: 0.6, ease: EASE_OUT_EXPO }}
        >
          <Zap
            className={`size-6 fill-current transition-transform duration-300 ease-settle ${isInviting ? 'scale-110 -rotate-12' : ''}`}
            aria-hidden
          />
        </motion.span>
      </BoltTile>
      <div className="min-w-0">
        <p className="relative h-10 overflow-hidden text-[32px] leading-10 font-semibold tracking-[-0.02em]">
          <AnimatePresence initial={false} mode="popLayout" custom={away}>
            <motion.span
              key={`${isOverdrawn} ${formatTalkTime(talkTimeSeconds)}`}
              className="block"
              custom={away}
              variants={{
                // For a rise these run from 70% to 0 and from 0 to -70%. A leaving figure no
                // longer gets new props, so it learns the current side from the custom value on
                // AnimatePresence.
                enter: (side: number) => ({ y: `${side * 70}%`, opacity: 0 }),
                rest: { y: 0, opacity: 1 },
                leave: (side: number) => ({ y: `${side * -70}%`, opacity: 0 }),
              }}
              initial="enter"
              animate="rest"
              exit="leave"
              transition={isInstant ? { duration: 0 } : { duration: 0.45, ease: EASE_OUT_EXPO }}
            >
              <TalkTimeHeadline seconds={talkTimeSeconds} isOverdrawn={isOverdrawn} />
            </motion.span>
          </AnimatePresence>
        </p>
        <p className="h-5">
          <AnimatePresence initial={false} mode="wait">
            <motion.span
              key={line.key}
              className={`block font-medium whitespace-nowrap ${line.look}`}
              initial={{ opacity: 0, y: notice ? 4 : 0 }}
              animate={{ opacity: 1, y: 0, transition: { duration: isInstant ? 0 : 0.25 } }}
              exit={{ opacity: 0, transition: { duration: isInstant ? 0 : 0.15 } }}
            >
              {line.text}
            </motion.span>
          </AnimatePresence>
        </p>
        <p className="sr-only" aria-live="polite">
          {notice && `${asTalkTime(notice.amount)} of talk time added`}
        </p>
      </div>
    </div>
  )
}

const BoltTile = ({ className, children }: { className: string; children: React.ReactNode }) => (
  <span className={`grid size-14 shrink-0 place-items-center rounded-card bg-white/8 ${className}`}>
    {children}
  </span>
)

/**
 * The height of 15 equals the headline's 10 plus the line's 5, so the card does not jump when the
 * balance arrives.
 */
const BalancePlaceholder = () => (
  <div className="flex items-center gap-4" aria-hidden>
    <BoltTile className="text-white/20">
      <Zap className="size-6 fill-current" />
    </BoltTile>
    <span className="flex h-15 animate-pulse flex-col justify-around">
      <span className="h-7 w-40 rounded-small bg-white/12" />
      <span className="h-3.5 w-32 rounded-small bg-white/12" />
    </span>
  </div>
)
