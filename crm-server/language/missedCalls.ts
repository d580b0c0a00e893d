import type { Found } from './notation.ts';
import type { Sentence } from './sentence.ts';
import type { ListValue } from './values/listValues.ts';
import type { Shift } from './values/shifts.ts';

/** Phrases in reports on calls that weren't answered: "no answer", "he's not reachable, left a message" */
const unanswered =
  /^(?:(?:but|he|she|they|it|i|hes|shes|was|were|are|just) )*(?:no (?:answer|reply)|(?:did )?not (?:answer|pick up|answering|picking up|reachable)|unreachable|could not (?:reach|get)|went (?:straight )?to voicemail|voicemail|rang out|left(?: a (?:voicemail|message))?)(?:$| (?:and|so|but|i|left|will|try|again)\b)/;

/** Adds to the report of a call that it took no time if nobody answered. */
export function addLengthOfMissedCall(sentence: Sentence, found: readonly Found[]): readonly Found[] {
  const isReport = found.some(({ slot, value }) => slot === 'type' && value === 'callReports');
  const isCall = found.some(({ slot, value }) => slot === 'listValue' && (value as ListValue).text === 'Call');
  const text = found.find(({ slot, from, to }) => slot === 'text' && unanswered.test(sentence.wordsOf(from, to)));
  const hasLength = found.some(({ slot }) => slot === 'length' || slot === 'endTime');
  const value: Shift = { count: 0, unit: 'minute', isDuration: true };
  return isReport && isCall && text && !hasLength ? [...found, { ...text, slot: 'duration', value }] : found;
}
