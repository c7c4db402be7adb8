/*
 * Draws the top strip of a window according to the facts that the core gives about it. The
 * platform decides whether there is a strip and whether it has buttons, and two flags decide which
 * of these appear. A click looks up the command for its button and calls it through the conveyor.
 */
import type { ReactNode } from 'react'
import type { WindowInit } from '../../../main/ipc/schemas'
import { useConveyor } from '../../api/conveyor'

/**
 * The strip by which people move the window. It holds the window's buttons where the desktop draws none of its own.
 */
export function Titlebar({ facts }: { facts: WindowInit | undefined }) {
  // While the facts are still undefined, this does not apply: the strip is drawn without buttons,
  // so the window can be moved before the core has answered.
  if (facts?.platform === 'darwin') return null
  return (
    <div className="drag-area flex min-h-8 shrink-0 justify-end">
      {facts?.platform === 'win32' && (
        <TitlebarControls minimizable={facts.minimizable} maximizable={facts.maximizable} />
      )}
    </div>
  )
}

/**
 * The close button is not subject to a flag. The group opts out of the drag area, as clicks on it
 * must reach the buttons.
 */
function TitlebarControls({ minimizable, maximizable }: { minimizable: boolean; maximizable: boolean }) {
  return (
    <div className="no-drag-area flex">
      {minimizable && (
        <TitlebarControlButton control="minimize">
          <path d="M0 5h10v1H0z" />
        </TitlebarControlButton>
      )}
      {maximizable && (
        <TitlebarControlButton control="maximize">
          <path d="M0 0v10h10V0zm1 1h8v8H1z" />
        </TitlebarControlButton>
      )}
      <TitlebarControlButton control="close">
        <path d="M.35 0 5 4.65 9.65 0l.35.35L5.35 5 10 9.65l-.35.35L5 5.35.35 10 0 9.65 4.65 5 0 .35z" />
      </TitlebarControlButton>
    </div>
  )
}

type Control = 'minimize' | 'maximize' | 'close'
/**
 * The literal types let the lookup below be checked against the commands' names.
 */
const operations = {
  minimize: 'windowMinimize',
  maximize: 'windowMaximizeToggle',
  close: 'windowClose',
} as const

function TitlebarControlButton({ control, children }: { control: Control; children: ReactNode }) {
  const commands = useConveyor('window')
  return (
    <button
      type="button"
      aria-label={control}
      onClick={() => void commands?.[operations[control]]()}
      className={`grid h-[30px] w-9 place-items-center transition-colors ${
        control === 'close' ? 'hover:bg-[#E81123] hover:text-white' : 'hover:bg-ink/10'
      }`}
    >
      <svg viewBox="0 0 10 10" className="size-2.5 fill-current" aria-hidden>
        {children}
      </svg>
    </button>
  )
}
