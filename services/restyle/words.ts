/** Word tables of the writing styles: what is said on the left, what is written on the right. */

type Table = ReadonlyArray<readonly [spoken: RegExp, written: string]>

const words = (pairs: Record<string, string>): Table =>
  Object.entries(pairs).map(([from, to]) => [new RegExp(`(?<![\\w'-])${from}(?![\\w'-])`, 'gi'), to])

/** Replaces words and keeps a capital where the text had one. */
export function replaceWords(text: string, table: Table): string {
  return table.reduce(
    (result, [from, to]) =>
      result.replace(from, (found: string) => {
        const capital = /^[A-Z]/.test(found) && !/^I\b/.test(found)
        return capital && to ? to[0]!.toUpperCase() + to.slice(1) : to
      }),
    text,
  )
}

/** In capitals it is something else: the ER. */
const SOUND = String.raw`(?<![\w'-])(?:[Uu]u*(?:m+|h+m*)|[Ee]e*r+m*|[Hh]h*m+|[Mm]hm)(?![\w'-])`

/** What a person says while thinking. The marks around it go too: "Um. The, uh, report" begins with "The report". */
export const fillers: Table = [
  [new RegExp(String.raw`(?<=^|[.!?…\n])[^\S\n]*${SOUND}[,.!?…]*|,?[^\S\n]*${SOUND},?`, 'g'), ''],
  [/, (?:you know|i mean|like),/gi, ''],
]

/** The fillers of a text, each as it was said. */
export const findFillers = (text: string): string[] =>
  fillers
    .flatMap(([filler]) => text.match(filler) ?? [])
    .map((said) =>
      said
        .replace(/[\s,.!?…]+/g, ' ')
        .trim()
        .toLowerCase(),
    )

/** Apostrophes that recognisers leave out, and slips that everybody's fingers know. */
export const spelling: Table = words({
  i: 'I',
  im: "I'm",
  "i'm": "I'm",
  ive: "I've",
  "i've": "I've",
  "i'll": "I'll",
  "i'd": "I'd",
  dont: "don't",
  cant: "can't",
  didnt: "didn't",
  doesnt: "doesn't",
  isnt: "isn't",
  arent: "aren't",
  wasnt: "wasn't",
  couldnt: "couldn't",
  wouldnt: "wouldn't",
  shouldnt: "shouldn't",
  havent: "haven't",
  thats: "that's",
  whats: "what's",
  theres: "there's",
  youre: "you're",
  theyre: "they're",
  'u(?!\\.\\w)': 'you',
  ur: 'your',
  pls: 'please',
  thx: 'thanks',
  teh: 'the',
  shud: 'should',
  updte: 'update',
  testng: 'testing',
  'tom+or+ow': 'tomorrow',
  recieve: 'receive',
  definately: 'definitely',
  seperate: 'separate',
  occured: 'occurred',
  untill: 'until',
  wich: 'which',
  alot: 'a lot',
  monday: 'Monday',
  tuesday: 'Tuesday',
  wednesday: 'Wednesday',
  thursday: 'Thursday',
  friday: 'Friday',
  saturday: 'Saturday',
  sunday: 'Sunday',
})

export const formal: Table = words({
  'hey there': 'hello',
  hey: 'hello',
  hi: 'hello',
  yeah: 'yes',
  yep: 'yes',
  nope: 'no',
  'thanks a lot': 'thank you very much',
  'many thanks': 'thank you very much',
  thanks: 'thank you',
  gonna: 'going to',
  wanna: 'want to',
  gotta: 'have to',
  kinda: 'rather',
  guys: 'everyone',
  asap: 'as soon as possible',
  "won't": 'will not',
  "can't": 'cannot',
  "don't": 'do not',
  "doesn't": 'does not',
  "didn't": 'did not',
  "isn't": 'is not',
  "aren't": 'are not',
  "wasn't": 'was not',
  "couldn't": 'could not',
  "wouldn't": 'would not',
  "shouldn't": 'should not',
  "haven't": 'have not',
  "I'm": 'I am',
  "I've": 'I have',
  "I'll": 'I will',
  "it's": 'it is',
  "that's": 'that is',
  "there's": 'there is',
  "we're": 'we are',
  "we've": 'we have',
  "we'll": 'we will',
  "you're": 'you are',
  "they're": 'they are',
  'get back to me': 'reply to me',
})

export const casual: Table = words({
  hello: 'hey',
  'thank you very much': 'thanks a lot',
  'thank you': 'thanks',
  'as soon as possible': 'asap',
  'will not': "won't",
  cannot: "can't",
  'do not': "don't",
  'does not': "doesn't",
  'did not': "didn't",
  'is not': "isn't",
  'are not': "aren't",
  // "Yes, I am." stays whole.
  'I am(?= )': "I'm",
  'I have(?= )': "I've",
  'I will(?= )': "I'll",
  'it is(?= )': "it's",
  'that is(?= )': "that's",
  'we are(?= )': "we're",
  'we will(?= )': "we'll",
  'you are(?= )': "you're",
})

/** Words that weaken a statement or only fill it. */
export const padding: Table = [
  ...words({
    'in order to': 'to',
    'due to the fact that': 'because',
    'at this point in time': 'now',
    'at the moment': 'now',
    'a large number of': 'many',
    'as soon as possible': 'soon',
    'should be able to': 'can',
    'would like to': 'want to',
  }),
  [
    /(?<![\w'-])(?:I (?:just )?(?:think|guess|believe|feel like|suppose)(?: that)?|I (?:just )?wanted to (?:say|let you know)(?: that)?|maybe|perhaps|probably|hopefully|basically|actually|literally|honestly|really|very|quite|just|kind of|sort of|a little bit|please note that|as you know),? /gi,
    '',
  ],
]
