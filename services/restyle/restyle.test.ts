/*
 * Checks from the outside how a text is rewritten, by a style or by a spoken command. Styles are
 * given as the words a person would write and pass through traitsOf; commands go to applyCommand,
 * which falls back to the same restyling when none of its own edits fits. The tables hold input
 * and exact result, blanks and line breaks included, and no test depends on another.
 */
import { describe, expect, it } from 'vitest'
import { applyCommand } from './command'
import { restyle } from './restyle'
import { traitsOf } from './traits'

/**
 * Only a name, so a signature is one line. It also decides whose thanks close a mail: "Many
 * thanks, Ada" does, while "Thanks, Sam" stays in the text.
 */
const speaker = { name: 'Ada Moss' }

describe('a spoken text', () => {
  // Has what speech brings along: fillers, a doubled word, no marks and no capitals.
  const note =
    'um hi sarah i wrapped up the the presentation uh can you take a quick look before tomorrow thanks'
  // Each row is a style, what was said and what must be written. Some guard against doing too
  // much: "Avoid bullet lists" must not make a list, "ER" is not the filler "er", and the three
  // dots after "Wait" stay three.
  it.each([
    [
      'Neutral',
      note,
      'Hi Sarah, I wrapped up the presentation. Can you take a quick look before tomorrow? Thanks.',
    ],
    [
      'Professional',
      note,
      'Hello Sarah, I wrapped up the presentation. Can you take a quick look before tomorrow? Thank you.',
    ],
    [
      'A professional email',
      note,
      'Hello Sarah,\n\nI wrapped up the presentation. Can you take a quick look before tomorrow?\n\nThank you,\nAda Moss',
    ],
    ['Concise', 'i think we should really move it to friday', 'We should move it to Friday.'],
    ['Friendly', 'hello it is done', "Hey it's done!"],
    ['Formal. Avoid bullet lists and casual words.', "we're done, don't wait", 'We are done, do not wait.'],
    ['A bullet list', 'call the client and then book the room', '- Call the client\n- Book the room'],
    ['Neutral', 'first line new line second line', 'First line.\nSecond line.'],
    ['Neutral', 'um uh', ''],
    // Most recognisers write whole sentences.
    ['Neutral', 'Um. The, uh, U.S. team is late. Wait... what?', 'The U.S. team is late. Wait... what?'],
    ['Neutral', 'Er, they took her to the ER, uh, today.', 'They took her to the ER today.'],
    ['Neutral', 'Hello,', 'Hello.'],
    [
      'Neutral',
      'We should first ask the people in the other office about the next release and its date.',
      'We should first ask the people in the other office about the next release and its date.',
    ],
    ['Friendly', 'Hello. It is late. Yes, it is.', "Hey. It's late. Yes, it is!"],
    [
      'A professional email',
      'Dear Mr. Brown, it is done. Many thanks, Ada.',
      'Dear Mr. Brown,\n\nIt is done.\n\nThank you very much,\nAda Moss',
    ],
    [
      'A professional email',
      'Hello. Everything is done. Thanks, Sam.',
      'Hello,\n\nEverything is done. Thank you, Sam.\n\nBest regards,\nAda Moss',
    ],
    ['A bullet list', 'Yes, please.', '- Yes, please'],
    ['A bullet list', 'Milk, bread and eggs.', '- Milk\n- Bread\n- Eggs'],
  ])('reads as its style asks: %s', (style, spoken, written) => {
    expect(restyle(spoken, traitsOf(style), speaker)).toBe(written)
  })
})

describe('a voice command', () => {
  // Two lines with misspellings. Commands that restyle correct them; those that only edit, such as
  // replacing or translating, must leave them alone.
  const selection = 'hey quick updte the new page is done\nstill testng it shud be ready by tommorow'
  // For "make this shorter" the lines are weighed by their different words of five letters or
  // more: two in the first, four in the second. Half of two sentences is one, so the second stays.
  // The "$1" row makes sure that a replacement is taken literally and not as a reference to a
  // group.
  it.each([
    [
      'fix the grammar',
      'Hey quick update the new page is done.\nStill testing it should be ready by tomorrow.',
    ],
    [
      'make it a list',
      '- Hey quick update the new page is done\n- Still testing it should be ready by tomorrow',
    ],
    [
      'put this in upper case',
      'HEY QUICK UPDATE THE NEW PAGE IS DONE.\nSTILL TESTING IT SHOULD BE READY BY TOMORROW.',
    ],
    ['replace page with site ($1)', selection.replace('page', 'site ($1)')],
    [
      'translate to Hindi',
      'Suno quick updte new page hai done\nAbhi bhi testng it shud be ready by tommorow',
    ],
    ['make this shorter', 'Still testing it should be ready by tomorrow.'],
    ['Could you replace the word "page", with "site", please?', selection.replace('page', 'site')],
    ['Please remove the word quick.', selection.replace('quick ', '')],
    ['Delete this.', ''],
    ['Undo.', selection],
  ])('changes the selection: %s', (command, changed) => {
    expect(applyCommand(selection, command, speaker)).toBe(changed)
  })

  // Without the exception for such words, "change this to upper case" would fit the replace
  // command and put "upper case" where "this" stood.
  it('about "this" means all of it, not the word', () => {
    expect(applyCommand('send this now', 'change this to upper case')).toBe('SEND THIS NOW.')
    // The same wish with a capital, a hyphen and a full stop, as a recogniser may write it.
    expect(applyCommand('send this now', 'Change this to upper-case.')).toBe('SEND THIS NOW.')
  })
})
