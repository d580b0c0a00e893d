import type { JsonObject } from '../route.ts';

const smallNumbers =
  'one two three four five six seven eight nine ten eleven twelve thirteen fourteen fifteen sixteen seventeen eighteen nineteen'.split(
    ' ',
  );
const tens = 'twenty thirty forty fifty sixty seventy eighty ninety'.split(' ');
const values: Readonly<Record<string, number>> = {
  ...Object.fromEntries(smallNumbers.map((name, index) => [name, index + 1])),
  ...Object.fromEntries(tens.map((name, index) => [name, 10 * (index + 2)])),
  half: 0.5,
  quarter: 0.25,
};
const scales: Readonly<Record<string, number>> = { thousand: 1e3, grand: 1e3, k: 1e3, million: 1e6, billion: 1e9 };

const numberWord = `(?:${[...smallNumbers, ...tens].join('|')})`;
const scale = `(?:${Object.keys(scales).join('|')})`;
const unit = '(?:k|thousand|grand|m|mn|mio|million|bn|billion)';
const digits = `[€$£]?\\d+(?:[.,]\\d+)*`;
const hundred = `hundred(?: and(?= ${numberWord}\\b))?`;
/** A complete number in words, such as "thirty-five" or "two and a half". */
const spokenNumber = `(?:half an?|an?|${numberWord}|\\d+)(?:[ -](?:and a (?:half|quarter)|${hundred}|point(?: ${numberWord})+|${numberWord}))*`;

export const amountWords = [
  // "Between 1 and 2 million" names the unit only once.
  `(?<=\\b(?:between|from) )${digits}(?= (?:and|to) ${digits}\\s?${unit}(?![\\p{L}\\p{N}]))`,
  `${digits}(?=(?: to |\\s?[-–]\\s?)${digits}\\s?${unit}(?![\\p{L}\\p{N}]))`,
  `(?<=\\b(?:between|from) )${spokenNumber}(?= (?:and|to) ${spokenNumber} ${scale})`,
  `(?:a quarter|three quarters) of an? ${scale}|an? ${scale} and a (?:half|quarter)(?! ${scale})`,
  `${spokenNumber} ${scale}(?: (?:and )?${numberWord} ${hundred}(?:[ -]${numberWord})*)?`,
  `${digits}\\s?${unit}`,
  `(?:[€$£]|(?:eur|usd|gbp) ?)\\d{1,3}(?: \\d{3})+`,
  `(?:eur|usd|gbp) ?\\d+(?:[.,]\\d+)*`,
  `[€$£]\\d+(?:[.,]\\d+)*`,
  `(?:${digits}|${spokenNumber})(?= ?(?:euros?|dollars?|pounds?|quid)\\b)`,
].join('|');

/** The number in "forty percent". */
export const percentageWords = `${spokenNumber}(?= (?:percent|per cent)\\b)`;

/**
 * Numbers that aren't amounts of money, such as "more than 70 percent", "within 20 km" or "older than three months",
 * and amounts that aren't exact, such as "around 50k".
 */
export const measureWords =
  `(?:(?:more|less|fewer|older|newer|longer|shorter|higher|lower) than |(?:over|under|within|above|below|at least|up to) )?(?:${spokenNumber}|${digits}) ?` +
  '(?:%|percent|per cent|km|kilomet(?:er|re)s?|miles|employees|days|weeks|months|years)(?: (?:probability|chance|old|away))?|' +
  `(?:more|less|fewer) than (?:${spokenNumber}|\\d+) (?:people|persons)|` +
  `(?:around|about|roughly|approximately|nearly|almost) (?:${amountWords})`;

/** Reads a number in words, such as "thirty five thousand" or "one point two million". */
function readSpokenNumber(words: string): number {
  let [total, current, fraction, lastScale] = [0, 0, 1, 1];
  for (const word of words.split(/[\s-]+/)) {
    const factor = scales[word];
    if (factor) {
      total += (current || 1) * factor;
      [current, fraction, lastScale] = [0, 1, factor];
    } else if (word === 'quarters') current /= 4;
    // "A million and a half"
    else if (total > 0 && (word === 'half' || word === 'quarter')) total += (values[word] ?? 0) * lastScale;
    else if (word === 'hundred') current = (current || 1) * 100;
    else if (word === 'point') fraction = 0.1;
    else {
      const value = values[word] ?? (Number(word) || 0);
      // "Two fifty" means 250.
      if (fraction === 1 && current > 0 && current < 10 && value >= 10) current *= 100;
      current += value * fraction;
      if (fraction < 1) fraction /= 10;
    }
  }
  return total + current;
}

const hundreds = new RegExp(
  `(?<=\\b(?:amount|value|budget|price|revenue|worth|deal(?= (?:is|was|went|has|goes)\\b))\\b(?!.*\\bclos).* )(?:(?:${smallNumbers.slice(0, 9).join('|')}) (?:${tens.join('|')})|(?<= to )(?:${tens.join('|')})(?:[ -](?:${smallNumbers.slice(0, 9).join('|')}))?)(?=[\\s.!]*$|,| (?:now|please|instead|thousand|grand|k)\\b)`,
  'iu',
);

/** Matches the "eighty" in "increase it to eighty". Smaller numbers can be times. */
const tensOfAmount = new RegExp(
  `(?<=^(?:(?:no|actually|sorry|and|oh|so)[\\s,]+)*(?:make|put|change|increase|raise|bring|lower|reduce|drop|bump|cut|up) (?:it|that|this)(?: up| down)?(?: to| at)? )(?:${tens.join('|')})(?:[ -](?:${smallNumbers.slice(0, 9).join('|')}))?(?=[\\s.!]*$)`,
  'iu',
);

const plainHundreds = `(?:an?|${smallNumbers.slice(0, 9).join('|')}) hundred(?:(?: and)? (?:${tens.join('|')}|${smallNumbers.join('|')})(?:[ -](?:${smallNumbers.slice(0, 9).join('|')}))?)?(?=[\\s.!]*$)`;
/** Matches the number in "drop the heat recovery deal to a hundred and forty". */
const hundredsOfDeal = new RegExp(
  `(?<=\\b(?:deal|opportunity|amount|value|budget|price|revenue)\\b.* to )${plainHundreds}`,
  'iu',
);
const lastHundreds = new RegExp(`(?<!\\p{L}|(?:thousand|grand|million) (?:and )?)${plainHundreds}`, 'iu');

const hundredThousands = new RegExp(
  `(?<!\\p{L})(?:an?|${smallNumbers.slice(0, 9).join('|')}) hundred(?: and)?(?: (?:${tens.join('|')}|${smallNumbers.join('|')}))?(?:[ -](?:${smallNumbers.slice(0, 9).join('|')}))? (?:thousand|grand|k)(?!\\p{L})`,
  'giu',
);

/** Writes "two hundred and thirty grand" as 230000, since the "and" could also connect two changes. */
export const withHundredThousands = (text: string): string =>
  text.replace(hundredThousands, (words) => `${readSpokenNumber(words.toLowerCase())}`);

const onlyTens = new RegExp(
  `(?<=^(?:(?:no|sorry|actually|wait|it['’]?s|that['’]?s|i meant?|make (?:it|that))[\\s,]+)+)(?:${tens.join('|')})(?:[ -](?:${smallNumbers.slice(0, 9).join('|')}))?(?=[\\s.!]*$)`,
  'iu',
);

/** Writes the end of "no, three freezers, a hundred and eighty" as 180, and "no, it's sixty five" with digits. */
export const withLastHundreds = (text: string): string =>
  text
    .replace(lastHundreds, (words) => `${readSpokenNumber(words.toLowerCase())}`)
    .replace(onlyTens, (words) => `${readSpokenNumber(words.toLowerCase())}`);

const employees = new RegExp(`(?<!\\p{L})${spokenNumber}(?= (?:employees|staff|people work))`, 'iu');

/**
 * Writes the "two fifty" in "change the amount to two fifty" as 250, and "twenty five employees" as 25 employees.
 * Elsewhere, such numbers can be times.
 */
export const withHundreds = (text: string): string =>
  text
    .replace(employees, (words) => (/\d/.test(words) ? words : `${readSpokenNumber(words.toLowerCase())}`))
    .replace(hundredsOfDeal, (words) => `${readSpokenNumber(words.toLowerCase())}`)
    .replace(hundreds, (words) => `${readSpokenNumber(words.toLowerCase())}`)
    .replace(tensOfAmount, (words) => `${readSpokenNumber(words.toLowerCase())}`);

const anyAmount = `(?:${amountWords}|[€$£]?\\d+(?:[.,]\\d+)*)`;
const each = '(?:each|apiece|a piece|per (?:unit|piece))';
/** Prices of single units, such as "12k each". They aren't the value of a deal. */
export const unitPriceWords = `${anyAmount}(?: euros?)? ${each}`;
const countAndPrice = new RegExp(
  `(?<![\\p{L}\\p{N}.,])(?<count>\\d{1,3}|${numberWord}) (?<things>(?:(?!(?:of|in|on|for|at)\\b)\\p{L}+ ){1,4})(?:(?:at|for|@) ?)?(?<price>${anyAmount})(?: euros?)? ${each}(?!\\p{L})`,
  'iu',
);

/** Writes "two loading doors at twelve thousand each" as "two loading doors, 24000". */
export const withTotalPrice = (text: string): string =>
  text.replace(countAndPrice, (words, count: string, things: string, price: string) => {
    const total = Number(readAmount(count.toLowerCase()).number) * Number(readAmount(price.toLowerCase()).number);
    return total > 0 ? `${count} ${things.trim()}, ${total}` : words;
  });

/** Reads an amount such as "1.5 million", "50k" or "100.000". `following` is the text after it. */
export function readAmount(words: string, following = ''): JsonObject {
  const toResult = (number: number) => ({
    originalString: words,
    entityName: 'NUMBER',
    number: Math.round(number * 100) / 100,
  });
  if (!/\d/.test(words) || / (?:and|hundred)\b/.test(words)) {
    const [, endScale = ''] = new RegExp(`^ (?:and|to) ${spokenNumber} (${scale})`, 'i').exec(following) ?? [];
    const hasScale = new RegExp(scale, 'i').test(words);
    return toResult(readSpokenNumber(words) * (hasScale ? 1 : (scales[endScale.toLowerCase()] ?? 1)));
  }
  const [found = ''] = /\d[\d., ]*/.exec(words) ?? [];
  const number = found.trim().replace(/ /g, '');
  const findUnit = (text: string) => /(?<![a-z])(k|t|g|m|b)[a-z]*\s*$/.exec(text)?.[1];
  const [rangeEnd = ''] = new RegExp(`^(?: (?:and|to) |\\s?[-–]\\s?)${digits}\\s?${unit}`, 'i').exec(following) ?? [];
  const unitLetter = findUnit(words) ?? findUnit(rangeEnd.toLowerCase());
  // In "between 40,000 and 150k", the first amount is complete.
  const isWhole = findUnit(words) === undefined && Number(number.replace(/[.,]/g, '')) >= 1000;
  const factor = isWhole ? 1 : ({ k: 1e3, t: 1e3, g: 1e3, m: 1e6, b: 1e9 }[unitLetter ?? ''] ?? 1);
  // "1.500" means 1,500, but "1.125 million" has a fraction.
  const isGrouped = /^\d{1,3}(?:[.,]\d{3})+$/.test(number) && factor === 1;
  const [, whole = number, fraction = ''] = isGrouped ? [] : (/^(.*)[.,](\d+)$/.exec(number) ?? []);
  return toResult(Number(`${whole.replace(/[.,]/g, '')}.${fraction || 0}`) * factor);
}

const tensNames = 'twenty|thirty|forty|fifty|sixty|seventy|eighty|ninety';
const spokenPercentage = new RegExp(
  `(?<![\\p{L}\\d.,])((?:${tensNames})(?:[ -]\\p{L}+)?|\\p{L}+|\\d+(?:[.,]\\d+)?) ?(?:%|percent|per cent)(?![\\p{L}\\d])`,
  'giu',
);

/** Writes "ninety percent" as "90%". */
export const withPercentages = (text: string): string =>
  text.replace(spokenPercentage, (words, number: string) => {
    const value = /\d/.test(number) ? number : readAmount(number.toLowerCase()).number;
    return value ? `${value}%` : words;
  });
