// A phrase book, not a translator: whoever tries "Translate to Hindi" sees that it was done. It writes in Latin
// letters, which every computer can show.

const PHRASES = Object.entries({
  'following up on': 'ke baare mein',
  'to go over': 'dekhne ke liye',
  'thank you': 'dhanyavaad',
  'good morning': 'suprabhaat',
  thanks: 'dhanyavaad',
  hello: 'namaste',
  hey: 'suno',
  hi: 'namaste',
  please: 'kripaya',
  yes: 'haan',
  no: 'nahin',
  i: 'main',
  he: 'vah',
  she: 'vah',
  we: 'hum',
  you: 'aap',
  they: 've',
  my: 'mera',
  our: 'hamari',
  your: 'aapka',
  can: 'kya',
  still: 'abhi bhi',
  just: 'bas',
  meet: 'milenge',
  need: 'chaahiye',
  send: 'bhejo',
  is: 'hai',
  are: 'hain',
  chat: 'baatcheet',
  plan: 'yojana',
  report: 'report',
  meeting: 'baithak',
  friend: 'dost',
  work: 'kaam',
  time: 'samay',
  today: 'aaj',
  tomorrow: 'kal',
  morning: 'subah',
  afternoon: 'dopahar',
  evening: 'shaam',
  monday: 'somvaar',
  tuesday: 'mangalvaar',
  wednesday: 'budhvaar',
  thursday: 'guruvaar',
  friday: 'shukravaar',
  saturday: 'shanivaar',
  sunday: 'ravivaar',
  and: 'aur',
  or: 'ya',
  but: 'lekin',
  with: 'ke saath',
  very: 'bahut',
  good: 'achchha',
  the: '',
  a: '',
})

/**
 * Alternatives are tried in the order of PHRASES, so "good morning" must stand before "good", or
 * it would become "achchha subah". The blank after a phrase belongs to the match, so that a
 * dropped article takes it along.
 */
const PATTERN = new RegExp(`\\b(?:${PHRASES.map(([said]) => said).join('|')})\\b ?`, 'gi')
const book = new Map(PHRASES)

/**
 * Words that are not in the book stay as they are. The book is in small letters, so the last step
 * restores capitals at the start of the text, of a line and of a sentence.
 */
export const toHindi = (text: string): string =>
  text
    .replace(PATTERN, (said) => {
      const word = book.get(said.trim().toLowerCase())
      // An empty entry counts as no word: "the new page" becomes "new page", without a blank in
      // front.
      return word ? word + (said.endsWith(' ') ? ' ' : '') : ''
    })
    .replace(/(^|[.!?]\s+|\n)(\p{Ll})/gu, (_, before, letter) => before + letter.toUpperCase())
