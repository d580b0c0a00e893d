import { fieldWords, valueWords } from '../phrases/fieldWords.ts';
import { createFinder, findValues, findWords, wholeWords } from '../phrases/words.ts';
import { amountWords, readAmount } from '../spokenAmounts.ts';
import { shiftWords } from '../spokenTimes.ts';
import { EntityFinder } from './entityFinder.ts';

const fields = findValues(fieldWords, { Address: ['address'] });
const values = findValues(valueWords);
const completion = findWords(
  'mark … <[as] (complete(d)|finished|done)>.',
  '<(complete|finish)> {shownRecord}.',
  '<(complete|finish)> the',
);
const shift = wholeWords(shiftWords);

/** The new value in requests such as "change the stage to proposal". It doesn't help to find the record. */
const newValue = createFinder(
  /(?<=\b(?:to|as|is)\s+)(?!and\b|(?<=\b(?:visit|trip) to ).* to )\S.*?(?= and (?:the|its|his|her|their) [\p{L} ]+ to |$)|(?<=(?:^|\band )(?:make|mark|set) (?:it|this|that) )\S.*/giu,
);
const amountField = /\b(?:amount|revenue|worth|value|budget|price|limit|employees)\b/i;
const newAmount = wholeWords(`(?<=\\bto )(?:${amountWords}|\\d[\\d.,]*)`);
/** The "65" in "make it 65", which is too high for a time. */
const newNumber = createFinder(
  /(?<=\b(?:make|change|put|bring|push|set) (?:it|this|that)(?: up| down)?(?: to)? )(?:\d{1,3}(?:,\d{3})+|\d{2,3}|(?!(?:[01]\d|2[0-3])[0-5]\d\b)\d{4,7})(?=[\s.!]*$|,? (?:please|instead|not|and)\b)/giu,
);

/** Matches new values without the digits of a phone number, as in "change her number to the old one". */
const noPhoneNumber = /\bto (?!.*\d(?:[\s()/-]{0,2}\d){4}).*$/i;

/** Ignores phone numbers as the field of a change if the new value is none. Answers mention the value then. */
export function checkPhoneNumber(finder: EntityFinder): void {
  if (!finder.isChange || !noPhoneNumber.test(finder.query)) return;
  finder.change(({ value }) => value === 'PhoneNumber' || value === 'MobileNumber', { entity: 'STOPWORDS' });
}

type Change = 'text' | 'momentOrNumber';

/** Finds the new value of a field, unless it contains days or times. Returns its kind. Undefined without a value. */
export function takeText(finder: EntityFinder): Change | undefined {
  if (!finder.isChange) return undefined;
  finder.take('VK_Completed', completion);
  // These words don't name a record.
  const completions = finder.matches.filter(({ entity }) => entity === 'VK_Completed');
  finder.matches.push(...completions.map((match) => ({ ...match, entity: 'STOPWORDS' })));

  const rest = new EntityFinder(finder.text);
  rest.takeWords('VK_StandardFields', fields);
  const hasField = rest.has('VK_StandardFields');
  if (!hasField && /\b(?:edit|change|update)\b/i.test(finder.query)) return undefined;
  if (hasField && amountField.test(finder.query)) finder.take('NUMBER', newAmount, (words) => readAmount(words));
  // "Change the subject to Call Mary on Friday" changes no date.
  const isText = hasField && !/\b(?:date|start|end|due|when|make (?:it|this|that))\b/i.test(finder.query);
  finder.take('STOPWORDS', isText ? newValue : shift);
  return isText ? 'text' : 'momentOrNumber';
}

/** Finds the rest of the new value, after its days and times. */
export function takeRestOfValue(finder: EntityFinder, change: Change | undefined): void {
  if (change !== 'momentOrNumber') return;
  finder.take('NUMBER', newNumber, (words) => readAmount(words));
  finder.takeWords('VK_RecordName', values);
  finder.take('STOPWORDS', newValue);
}
