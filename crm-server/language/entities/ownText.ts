import { ownTexts, remarks } from '../phrases/ownTexts.ts';
import { findWords } from '../phrases/words.ts';

const ownTextFinders = ownTexts.map((phrase) => findWords(phrase));
const remarkFinders = remarks.map((phrase) => findWords(phrase));

/** The "to" in "a visit to Cork" and "from 2 to 3", but not in "before the visit to print the list". */
const otherTo =
  /(?<=\bfrom (?:\S+ ){1,2})to(?= (?:\d|half|quarter|one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve|noon)\b)|(?<=\bvisits? )to(?! (?:check|print|bring|call|ring|text|email|send|order|pack|prepare|buy|take|confirm|book|ask|get|collect|read|look)\b)/gi;

/** Matches the end of "I met Eoin yesterday, he wants to go ahead, log a visit report". */
export const reportRequest = /, log an? (?:call|(?:visit|call|e-?mail) report)[\s.!]*$/i;

/** Returns the range of the user's own text in a request for a new record, as in "create a task to …". */
export function findOwnText(query: string): readonly [start: number, end: number] {
  const report = reportRequest.exec(query);
  const end = report?.index ?? query.length;
  const text = query.slice(0, end).replace(otherTo, '--');
  const [first] = [...ownTextFinders, ...(report ? remarkFinders : [])]
    .flatMap((find) => find(text))
    .toSorted((one, other) => one.from - other.from);
  return first ? [first.from, first.from + first.words.length] : [end, end];
}
