import { compile } from './notation.ts';
import type { Sentence } from './sentence.ts';

/** Words that people leave out when the sentence before says them, and the phrases that follow. */
const omissions = Object.entries({
  // "A visit to Kerrigan on Friday at 2", "and Ballymore at 4"
  'and one with':
    '(and|then|also|after that) [then|also] [to|at|with] <said: {customer} [{onDay}] ({atTime} [{onDay}]|{clock})>',
  // "Put Tomasz in at 3", on the day that the conversation is about
  'book a meeting with':
    '(put|book|pencil|schedule|squeeze) [me] [in|down] [with|for] <said: {customer}|{him}> [in|down] <said: {moment}>|<said: {customer}> <said: {dayAndTime}>',
  // "He's happy with the price, log it"
  // "Log it not interested"
  'log it:': '<said: {commentStatement}> [and|so] [please|can you] log (it|that|this)|log it <said: {anyResult}>',
  'log the visit': 'log the one <said: (with|at|to|from|in) ({customer}|{town})>',
  // "Move the drawings to Friday", "and the panels to Monday"
  move: '[and] <said: {definite} ({named}|(the|my) {record=topic}) to {time}>',
  change: '[and] <said: {definite} {named} to {amount=money}>',
  // Details of a new record
  for: '[about|around] <said: {length}>',
  'at about': '(about|around) <said: {clock}>',
  "it's about": '[its] (about|regarding) <said: {comment}>',
  "it's worth": '[worth] [about|around|roughly] <said: {amount=money}>',
}).map(([omitted, phrase]) => [omitted, compile(`[{opening}] ${phrase} [{closing}]`)] as const);

/** Returns a text with the words that the user has left out: "and one with Ballymore at 4" for "and Ballymore at 4" */
export function addOmittedWords(sentence: Sentence): string | undefined {
  for (const [omitted, read] of omissions) {
    const reading = read(sentence, 0).find(({ end }) => end === sentence.words.length);
    const said = reading?.found.flatMap(({ slot, from, to }) => (slot === 'said' ? [sentence.textOf(from, to)] : []));
    if (said) return [omitted, ...said].join(' ');
  }
  return undefined;
}
