/** The user's words for the types of new records. Some can mean several types. */
const typeWords: readonly (readonly [type: string, words: string])[] = [
  ['tasks', 'task|to-?do|reminder'],
  ['appointments', 'appointment|meeting|visit'],
  ['callReports', 'call report|report|call|meeting|visit'],
  ['leads', 'lead|enquiry'],
  ['opportunities', 'deal|opportunity'],
  ['contacts', 'contact'],
  ['accounts', 'account|customer|company|prospect'],
  ['Note', 'note'],
];
const anyType = typeWords.map(([, words]) => words).join('|');

const introduction =
  "(?:(?:yes|yeah|yep|thanks|thank you|cheers|ok(?:ay)?|right|grand|great|and|so|but|now|then|well|please|just|no|actually|let['’]?s|(?:can|could) you|you can|go ahead and|i want to|i['’]?d like to)[\\s,.!–-]+)*";
const record = `(?:the|that|this|my) (?:new |unsaved |other )?(?<type>${anyType})(?!\\p{L})`;
const returning = '(?:(?:go |get )?back to|return to|resume|(?:continue|carry on|go on)(?: with)?)';
const saving = '(?:save|keep|add|create) (?:it|that|this)(?: now)?';

/** Matches "save the meeting" and "back to the meeting, save it". */
const namedPattern = new RegExp(
  `^${introduction}(?:(?:save|keep) ${record}|(?<return>${returning}) ${record.replace('<type>', '<other>')}(?<save>[\\s,.–-]+(?:(?:and|then|please|now)[\\s,]+)*${saving})?)`,
  'iu',
);
/** Matches "ok, save it for tomorrow" and "save the insurance one", but not "save that number". */
const unnamedPattern = new RegExp(
  `^${introduction}save(?: (?:it|that|this))?(?=(?<=save) the (?:\\p{L}+ ){1,3}one[\\s.!]*$|[\\s,.!]*$|[\\s,]+(?:for|on|at|with|about|by|but|and|now|then|please|thanks)\\b)`,
  'iu',
);

/** A request to save an unsaved record, or to return to it. */
interface SaveRequest {
  /** Object types that the user can mean, or "Note". Empty if they name none. */
  readonly types: readonly string[];
  /** True if the user only wants to see the record again. */
  readonly isReturn: boolean;
  /** Position of the words that follow, such as "for tomorrow". */
  readonly end: number;
}

/** Understands "save it", "save that task for tomorrow" and "back to the meeting". Undefined for other utterances. */
export function readSaveRequest(utterance: string): SaveRequest | undefined {
  const named = namedPattern.exec(utterance);
  const match = named ?? unnamedPattern.exec(utterance);
  if (!match) return undefined;
  const { type, other, return: isReturn, save } = match.groups ?? {};
  const word = (type ?? other)?.toLowerCase();
  const types = typeWords.flatMap(([name, words]) => (word && new RegExp(`^(?:${words})$`).test(word) ? [name] : []));
  return { types, isReturn: isReturn !== undefined && save === undefined, end: match[0].length };
}

/** Whether the user means another one of several unsaved records, as in "no, the other one". */
export const meansOtherRecord = (utterance: string): boolean =>
  /^(?:(?:no|nope|nah|sorry|actually|i meant?|save)[\s,]+)*(?:not (?:that|this) one|the other (?:one|\p{L}+))[\s.!]*$/iu.test(
    utterance.trim(),
  );
