import { countWords } from '../../shared/credits/balance'
import type { Ledger } from '../credits/ledger'
import { canPay, walletOf } from '../credits/pools'
import type { Job, Mode } from '../credits/prices'
import { type Account, ok, type Routes, refuse, text } from '../http/routes'
import { applyCommand } from '../restyle/command'
import { restyle, type Speaker } from '../restyle/restyle'
import { traitsOf } from '../restyle/traits'
import { newUid, type Style, type StyleStore } from '../styles/store'

const AUTOMATIC = '__auto__'

const speakerOf = ({ name, fields }: Account): Speaker => ({
  name,
  designation: text(fields.designation),
  company: text(fields.company_name),
})

/** What was heard of a take and what became of it. */
export interface StyledText {
  /** The words as spoken, or the selected text that a command was for. */
  heard: string
  /** The spoken command; empty for plain dictation. */
  command: string
  styled: string
  style: string
}

export function transcriptionRoutes(
  styles: StyleStore,
  ledger: Ledger,
  onStyled: (text: StyledText) => void,
): Routes {
  /** The style asked for, else the one of the program, else the account's own choice, else Neutral. */
  function chooseStyle(account: Account, wanted: string, packageId: string): Style {
    const own = styles.active(account.id)
    const byUid = (uid: unknown): Style | undefined => own.find((style) => style.uid === uid)
    const named = own.find(({ label }) => label.toLowerCase() === wanted.toLowerCase())
    const app = styles
      .appsOf(account.id)
      .find((each) => packageId !== '' && each.packageId.toLowerCase() === packageId.toLowerCase())
    return byUid(wanted) ?? named ?? byUid(app?.toneUid) ?? byUid(account.fields.defaultTone) ?? own[0]!
  }

  return {
    'POST /transcription': ({ account, body }) => {
      const rawTranscript = text(body.rawTranscript)
      if (rawTranscript === '') return refuse(400, 'There is no text to work on.')
      const instructions = text(body.additionalInstructions)
      const isCommand = body.type === 'voice_command'
      const mode: Mode = body.sttSource === 'local' ? 'everyday' : 'pro'
      const job: Job = isCommand ? 'command' : body.sttSource === 'none' ? 'polish' : 'dictation'

      const words = countWords(rawTranscript)
      const charged = ledger.charge(account.id, { job, mode, words, app: text(body.appName) || 'Unknown' })
      if (!charged) {
        const credits = { canMakeNextRequest: false, balance: walletOf(ledger.wallet(account.id)) }
        return refuse(402, 'You have no credits left for this.', { data: { credits } })
      }

      const wanted = text(body.toneFromFrontend)
      const style = chooseStyle(account, wanted === AUTOMATIC ? '' : wanted, text(body.packageId))
      const traits = traitsOf(style.label, style.promptDescription, instructions)
      const cleanedTranscript = isCommand
        ? applyCommand(rawTranscript, instructions, speakerOf(account))
        : restyle(rawTranscript, traits, speakerOf(account))
      onStyled({
        heard: rawTranscript,
        command: isCommand ? instructions : '',
        styled: cleanedTranscript,
        style: style.label,
      })
      return ok({
        uid: text(body.transcriptionUid) || newUid('transcription'),
        cleanedTranscript,
        tone: style.label,
        credits: {
          canMakeNextRequest: canPay(charged.pools, charged.price.dailyFirst),
          balance: walletOf(charged.pools),
        },
      })
    },
  }
}
