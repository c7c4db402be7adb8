/*
 * Warns somebody who has signed in that another person's dictation would be deleted, and offers to
 * go back or go on. The texts are built from the question, which also brings the handlers and the
 * busy state. Closing the dialog counts as going back, so nothing is deleted without the explicit
 * button.
 */
import { Button } from '../../components/ui/button'
import { Dialog } from '../../components/ui/dialog'
import type { NewcomerQuestion } from './newcomer'

/**
 * Returns a list, so that a zero vanishes when the parts are joined: 2 transcriptions and 1
 * recording give "2 transcriptions and 1 recording", but 2 and 0 give just "2 transcriptions".
 */
const count = (amount: number, thing: string) =>
  amount > 0 ? [`${amount} ${thing}${amount === 1 ? '' : 's'}`] : []

function describe({ newcomer, owner, loss }: NewcomerQuestion): string {
  // Without a loss the amounts are unknown, so the sentence names none.
  const what = loss
    ? `${[...count(loss.atRisk, 'transcription'), ...count(loss.recordings, 'recording')].join(' and ')} of ${owner ?? 'somebody else'}`
    : `What ${owner ?? 'somebody else'} dictated`
  return [
    `${what} may be saved only on this computer.`,
    `Go back, and ${owner ?? 'they'} can sign in and keep everything.`,
    `Go on${newcomer.email ? ` as ${newcomer.email}` : ''}, and all of it is deleted for good.`,
  ].join(' ')
}

/** Asks somebody who has signed in what becomes of another person's takes. */
export function NewcomerDialog({ question }: { question: NewcomerQuestion }) {
  const { isGoingOn, goBack, goOn } = question
  return (
    <Dialog
      title="Somebody else's words are still here"
      description={describe(question)}
      onClose={goBack}
      closeButton={false}
      closeOutside={false}
      busy={isGoingOn}
      // The dialog itself takes the keyboard, so that a key which is still held answers nothing.
      focusSelf
    >
      <footer className="mt-6 flex flex-wrap justify-end gap-2">
        <Button look="secondary" disabled={isGoingOn} onClick={goBack}>
          Go back
        </Button>
        <Button look="destructive" disabled={isGoingOn} onClick={goOn}>
          Delete and go on
        </Button>
      </footer>
    </Dialog>
  )
}
