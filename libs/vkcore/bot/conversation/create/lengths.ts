export const numberNames =
  'one two three four five six seven eight nine ten eleven twelve thirteen fourteen fifteen sixteen seventeen eighteen nineteen'.split(
    ' ',
  );
export const tens = 'twenty thirty forty fifty sixty seventy eighty ninety'.split(' ');
const numberWords = `(?:${tens.join('|')})(?:[- ](?:${numberNames.join('|')}))?|${numberNames.join('|')}`;
export const count = `half an|an?|a couple of|\\d{1,3}(?:[.,]\\d+)?|${numberWords}`;
export const countWords = `\\b(${count})(?: and a half)?`;

/** Matches a duration such as "two hours", but not "in two hours", which says when something begins. */
export const lengthPattern = new RegExp(
  `(?<![\\d.,-]|half |\\b(?:in|within|after|every|at) )${countWords}[- ]?(min(?:ute)?|h(?:ou)?r)s?\\b(?: and a half)?(?! (?:ago|before|earlier|later)\\b)`,
  'i',
);

/** Matches the minutes that follow the hours, as in "two hours and 15 minutes" or "1 hour 30". */
export const minutesPattern = new RegExp(`^(?:,? and)? (${count})(?: ?min(?:ute)?s?\\b|(?=[\\s.!]*$))`, 'i');

/** Reads a number such as "a", "1.5" or "twenty-five". */
export function readCount(words: string): number {
  const count = { 'half an': 0.5, a: 1, an: 1, 'a couple of': 2 }[words];
  if (count !== undefined) return count;
  const values = words.split(/[- ]/).map((word) => numberNames.indexOf(word) + 1 || 10 * (tens.indexOf(word) + 2));
  return /^\d/.test(words) ? Number(words.replace(',', '.')) : values.reduce((sum, value) => sum + value, 0);
}

/** "Store three" is written "store 3" in names. */
export const withDigits = (text: string): string =>
  text.replace(/\p{L}+/gu, (word) => {
    const index = numberNames.indexOf(word.toLowerCase());
    return index < 0 ? word : String(index + 1);
  });
