import { countWords } from '../../shared/credits/balance'
import { WORDS_PER_MINUTE } from '../../shared/credits/talk-time'
import type { Ledger } from '../credits/ledger'
import { canPay, walletOf } from '../credits/pools'
import type { Job, Mode } from '../credits/prices'
import type { Dictionary } from '../dictionary/store'
import type { HistoryStore, TakeKind } from '../history/store'
import { type Account, type Answer, refuse, text } from '../http/routes'
import type { InsightsStore } from '../insights/store'
import { newUid } from '../names'
import { applyCommand } from '../restyle/command'
import { isGreeted, restyle, type Speaker } from '../restyle/restyle'
import { traitsOf } from '../restyle/traits'
import { findFillers } from '../restyle/words'
import type { Style, StyleStore } from '../styles/store'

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

export interface StylingJob {
  /** The words as spoken, or the selected text that a command is for. */
  words: string
  /** The spoken command, or what else is asked for besides the style. */
  instructions?: string
  type: TakeKind
  source: 'pro' | 'everyday' | 'text'
  /** By its uid or its name; empty leaves the choice to the program and the account. */
  style?: string
  uid?: string
  appName?: string
  packageId?: string
  platform?: string
  domain?: string
  /** What the field holds that the text goes into. */
  textBefore?: string
}

interface StylingDeps {
  styles: StyleStore
  ledger: Ledger
  history: HistoryStore
  insights: InsightsStore
  dictionary: Dictionary
  onStyled(text: StyledText): void
  now(): number
}

/** Puts words into a style, books what that costs and remembers the take for the account's other devices. */
export function createStyling(deps: StylingDeps) {
  const { styles, ledger, history, insights, dictionary, onStyled, now } = deps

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

  return function style(account: Account, job: StylingJob): { refusal: Answer } | { data: StyledTake } {
    const { words, instructions = '', type, source, appName = '', packageId = '', platform = '' } = job
    const isCommand = type === 'voice_command'
    const mode: Mode = source === 'everyday' ? 'everyday' : 'pro'
    const kind: Job = isCommand ? 'command' : source === 'text' ? 'polish' : 'dictation'
    const count = countWords(words)
    const charged = ledger.charge(account.id, { job: kind, mode, words: count, app: appName || 'Unknown' })
    if (!charged) {
      const credits = { canMakeNextRequest: false, balance: walletOf(ledger.wallet(account.id)) }
      return { refusal: refuse(402, 'You have no credits left for this.', { data: { credits } }) }
    }

    const chosen = chooseStyle(account, job.style === AUTOMATIC ? '' : (job.style ?? ''), packageId)
    const traits = traitsOf(chosen.label, chosen.promptDescription, instructions)
    // A letter that has begun goes on with one more paragraph.
    if (traits.layout === 'mail' && isGreeted(job.textBefore ?? '')) traits.layout = 'text'
    const { text: cleanedTranscript, fixes } = dictionary.apply(
      account.id,
      isCommand
        ? applyCommand(words, instructions, speakerOf(account))
        : restyle(words, traits, speakerOf(account)),
    )
    onStyled({
      heard: words,
      command: isCommand ? instructions : '',
      styled: cleanedTranscript,
      style: chosen.label,
    })

    const uid = job.uid || newUid('transcription')
    const at = new Date(now()).toISOString()
    if (account.fields.saveTranscriptionHistory !== false) {
      const result = { toneName: chosen.label, processText: cleanedTranscript, at }
      const command = isCommand ? { rawWords: words, voiceCommand: instructions } : {}
      history.keep(account.id, { uid, at, appName, packageId, platform, type }, [{ ...result, ...command }])
    }
    if (source !== 'text') {
      const seconds = (count / WORDS_PER_MINUTE) * 60
      const fillers = isCommand ? [] : findFillers(words)
      insights.note(
        account.id,
        { at, words: count, seconds, app: appName || 'Unknown', packageId, domain: job.domain ?? '' },
        [
          ...fillers.map((said) => ({ kind: 'filler' as const, said, written: '' })),
          ...fixes.map((fix) => ({ kind: 'dictionary' as const, ...fix })),
        ],
      )
    }
    return {
      data: {
        uid,
        cleanedTranscript,
        tone: chosen.label,
        credits: {
          canMakeNextRequest: canPay(charged.pools, charged.price.dailyFirst),
          balance: walletOf(charged.pools),
        },
      },
    }
  }
}

interface StyledTake {
  uid: string
  cleanedTranscript: string
  tone: string
  credits: { canMakeNextRequest: boolean; balance: number }
}

export type Styling = ReturnType<typeof createStyling>
