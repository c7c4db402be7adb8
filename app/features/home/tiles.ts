// What Wembrix can do, in three tiles.

import { resource } from '../../components/resource'

/**
 * The texts of the details dialog. `can` is listed under "How it works" and `warning` under "Keep
 * in mind", while `works` and `notAllowed` stand side by side as examples. The strings within
 * `can`, and those within `warning`, must differ, because the dialog uses them as keys.
 */
export interface TileInfo {
  title: string
  can: string[]
  warning: string[]
  works: string
  notAllowed: string
  /**
   * A remark at the foot of the dialog, not to be confused with the tile's own footnote, which
   * labels the tab. Of the tiles below, the "Durur command" one has both.
   */
  footnote?: string
}

export interface DashboardTileChip {
  /**
   * Also the chip's key in the list, so no two chips of a tile may share a label. Icons may
   * repeat, as 'chip-globe' does in the first tile.
   */
  label: string
  icon?: string
  /**
   * Turns the chip from a label into a button. A new action needs its own branch in Chip, which
   * draws anything else as plain text.
   */
  action?: 'create-style'
}

/**
 * `title` is the heading of the card, and `info.title` that of the dialog; they are stored apart,
 * so a change to one must be made in the other as well.
 */
export interface DashboardTile {
  icon: string
  title: string
  body: string
  chips: DashboardTileChip[]
  info: TileInfo
  /** The words on the tab that opens the details. */
  footnote?: string
}

/**
 * Takes the bare file name: 'chip-email' becomes 'icons/figma-dashboard/chip-email.svg'. It must
 * stay above the list, which calls it while the module loads.
 */
const icon = (name: string) => resource(`icons/figma-dashboard/${name}.svg`)

/**
 * The order here is the order of the tiles for whoever maps over the list. Below the large
 * breakpoint a tile that comes last in its grid spans two columns.
 */
export const DASHBOARD_TILES: DashboardTile[] = [
  {
    icon: icon('hero-dictation'),
    title: 'Start dictation',
    body: 'Speak in English, or in any of 70+ languages',
    chips: [
      { label: 'English', icon: icon('chip-globe') },
      { label: 'Multilingual', icon: icon('chip-globe') },
      { label: 'Fix grammar', icon: icon('chip-grammar') },
      { label: 'Remove filler words', icon: icon('chip-filler') },
    ],
    info: {
      title: 'Start dictation',
      can: [
        'Speak naturally to start dictation.',
        'Choose Basic or Pro.',
        'Wembrix transcribes your speech in real time.',
      ],
      warning: [
        'Speak clearly for the best accuracy.',
        'Use Basic for English-only dictation.',
        'Use Pro for multilingual dictation.',
      ],
      works: 'Speak exactly what you want to write.',
      notAllowed: 'Ask questions or expect a conversation.',
    },
    footnote: 'How dictation works',
  },
  {
    icon: icon('hero-polish'),
    title: 'Use styles (Polish)',
    body: 'Pick a style, or create your own',
    chips: [
      { label: 'Professional', icon: icon('chip-professional') },
      { label: 'Casual', icon: icon('chip-casual') },
      { label: 'Email', icon: icon('chip-email') },
      { label: '+ Create Style', action: 'create-style' },
    ],
    info: {
      title: 'Use styles (Polish)',
      can: [
        'Choose a ready-made style like Formal, Casual, or Friendly.',
        'Create your own writing style.',
        'Wembrix will write in that style every time.',
      ],
      warning: [
        'Each style needs a unique name.',
        'Describe how the text should sound, not what the AI should do.',
      ],
      works: '"Warm and concise"',
      notAllowed: '"Always greet the reader."',
    },
    footnote: 'Explore styles',
  },
  {
    icon: icon('hero-voice'),
    title: 'Durur command',
    body: 'Select text, then say what you want changed',
    chips: [
      { label: 'Make it shorter', icon: icon('chip-concise') },
      { label: 'Bullet points', icon: icon('chip-bullets') },
      { label: 'Translate', icon: icon('chip-globe') },
      { label: 'Turn into a post', icon: icon('chip-post') },
    ],
    info: {
      title: 'Durur command',
      can: [
        'Rewrite (shorter, clearer, fix grammar)',
        'Change format (bullets, email, Slack)',
        'Translate text',
        'Combine multiple commands',
      ],
      warning: ['Tell Wembrix how to transform your text.', "Don't use it like a chatbot."],
      works: '"Make it more concise"',
      notAllowed: '"What\'s the weather today?"',
      footnote: 'Usage counts against your talk time.',
    },
    footnote: 'See commands',
  },
]
