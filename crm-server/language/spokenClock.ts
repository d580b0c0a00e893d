import { dayWords } from './spokenTimes.ts';

const hourNames = 'one two three four five six seven eight nine ten eleven twelve'.split(' ');
const lateHourNames = 'thirteen fourteen fifteen sixteen seventeen eighteen nineteen twenty'.split(' ');
lateHourNames.push('twenty one', 'twenty two', 'twenty three');
const minuteNames: Readonly<Record<string, number>> = {
  hundred: 0,
  five: 5,
  'oh five': 5,
  ten: 10,
  fifteen: 15,
  quarter: 15,
  twenty: 20,
  'twenty five': 25,
  half: 30,
  thirty: 30,
  forty: 40,
  'forty five': 45,
  fifty: 50,
};

const hour = `(?:${hourNames.join('|')})`;
const lateHour = `(?:${lateHourNames.toReversed().join('|').replaceAll(' ', '[- ]')})`;
const minutes = '(?:thirty|fifteen|forty[- ]five|forty|twenty[- ]five|twenty|ten|oh five|fifty)';
const half = '(?: ?[ap]\\.? ?m\\b\\.?)?';
/** A time whose first word can't be the minutes of another one, such as "two thirty" or "half ten". */
const simpleTime = `(?:${lateHour} (?:hundred|${minutes})|(?:oh |zero )${hour} hundred|\\d{1,2}(?:[:.]\\d\\d)?|half (?:past )?(?:${hour}|\\d{1,2})|${hour}(?: ${minutes})?)${half}`;
const relativeTime = `(?:a )?(?:quarter|five|ten|twenty(?:[- ]five)?|\\d{1,2})(?: minutes?)? (?:past|to) (?:${hour}|\\d{1,2})${half}`;
const anyTime = `(?:${relativeTime}|${simpleTime}|noon|midday)`;
/** Words that can follow a time. In "two to four pallets", "four" isn't one. */
const timeEnd =
  "(?=[\\s,.!?]*$|,? (?:on|with|at|in|for|to|about|re|regarding|tomorrow|today|tonight|next|this|the day|the \\d|\\p{L}+day|meeting|visit|call|lunch|coffee|appointment|demo|and|please|thanks|sharp|till|until|if|o['’]?clock|i|he|she|they|we|log|put|remind)\\b|,)";
/** After "from nine to twelve", only units and things in the plural show that the numbers aren't times. */
const periodEnd = `(?:${timeEnd}|(?= (?!(?:percent|per cent|thousand|grand|k|million|hundred|euros?|and a|to|or|\\p{L}+s)(?!\\p{L}))\\p{L}))`;
const before = '(?<![\\p{L}\\p{N}]|\\d[:.])';

const readHour = (name: string): number =>
  hourNames.indexOf(name) + 1 || (lateHourNames.indexOf(name) + 13) % 12 || Number(name);

/** Writes a time with digits: "half ten" becomes "10:30". */
function toDigits(words: string): string {
  const text = words.toLowerCase().replaceAll('-', ' ').trim();
  if (/^(?:noon|midday)$/.test(text)) return '12:00';
  const [, amOrPm = ''] = /(?<=[\s\d])([ap])\.? ?m\.?$/.exec(text) ?? [];
  const time = text.replace(/ ?[ap]\.? ?m\.?$/, '').replace(/^(?:a|oh|zero) /, '');
  const write = (hours: number, minute: number) =>
    `${String(hours)}${minute ? `:${String(minute).padStart(2, '0')}` : ''}${amOrPm && ` ${amOrPm}m`}`;
  const [, part = '', direction = 'past', nextHour = ''] =
    /^([a-z\d ]+?)(?: minutes?)? (past|to) ([a-z]+|\d+)$/.exec(time) ?? /^(half)() ([a-z]+|\d+)$/.exec(time) ?? [];
  if (part) {
    const minute = minuteNames[part] ?? Number(part);
    const hours = readHour(nextHour);
    return direction === 'to' ? write(hours === 1 ? 12 : hours - 1, 60 - minute) : write(hours, minute);
  }
  const late = lateHourNames.findLastIndex((name) => time.startsWith(`${name} `));
  if (late >= 0) {
    const minute = minuteNames[time.slice(lateHourNames[late]?.length).trim()] ?? 0;
    return `${late + 13}:${String(minute).padStart(2, '0')}`;
  }
  const [, name = '', minute = ''] = /^([a-z]+|[\d:.]+)(?: (.+))?$/.exec(time) ?? [];
  if (minute === 'hundred') return `${String(readHour(name)).padStart(2, '0')}:00`;
  return /\d/.test(name) ? time + (amOrPm && ` ${amOrPm}m`) : write(readHour(name), minuteNames[minute] ?? 0);
}

const pattern = (text: string) => new RegExp(text, 'giu');
const evening = '(?:tonight|(?:this |tomorrow |\\p{L}+day )evening)';
/** In "dinner on Thursday at eight", the time is in the evening. */
const dinner = new RegExp(
  `(?<=${before}(?:dinner|drinks|supper|pints?)(?!\\p{L}).* at )(?:(?:half )?(?:five|six|seven|eight|nine|ten)|(?:[5-9]|10)(?:[:.]\\d\\d)?)(?: thirty)?(?! ?[ap]\\.? ?m|[:.\\d])(?!\\p{L})`,
  'iu',
);
const rangeStart = `(?<=${before}(?:from|between) |(?:${dayWords}),? )`;

/**
 * Writes spoken times with digits where they would be mistaken for something else: "from ten to eleven thirty" is a
 * period, and "sixteen thirty" is no number.
 */
export const withDigitalTimes = (text: string): string =>
  text
    // "On Monday 14h"
    .replace(
      pattern(`(?<=${before}(?:at|from|to|until|till|${dayWords}),? )([01]?\\d|2[0-3])h([0-5]\\d)?(?![\\p{L}\\d])`),
      (_, hours, minute = '00') => `${hours}:${minute}`,
    )
    // Speech recognizers write "9 30".
    .replace(
      pattern(
        `(?<=${before}(?:at|from|to|until|till|by|around|${dayWords}),? )([01]?\\d|2[0-3]) ([0-5][05])(?![\\d.,]\\d)${timeEnd}`,
      ),
      '$1:$2',
    )
    .replace(pattern(`(?<=\\d |${before}(?:${hour}|${minutes}) )([ap]) m(?![\\p{L}\\p{N}])`), '$1m')
    // "From ten to eleven to twelve" begins at 10:50.
    .replace(
      pattern(`${rangeStart}(${relativeTime}) (to|until|till|and) (${anyTime})${timeEnd}`),
      (_, from, to, end) => `${toDigits(from)} ${to} ${toDigits(end)}`,
    )
    .replace(
      pattern(`(?<=${before}(?:from|between) )(${simpleTime}) (to|until|till|and) (${anyTime})${periodEnd}`),
      (_, from, to, end) => `${toDigits(from)} ${to} ${toDigits(end)}`,
    )
    .replace(
      pattern(`(?<=(?:${dayWords}),? )(${simpleTime}) (to|until|till) (${anyTime})${periodEnd}`),
      (_, from, to, end) => `from ${toDigits(from)} ${to} ${toDigits(end)}`,
    )
    // "At eleven to one", but "at ten to one" is 12:50.
    .replace(
      pattern(
        `${before}at (half (?:${hour}|\\d{1,2})|one|two|three|four|six|seven|eight|nine|eleven|twelve|\\d{1,2}[:.]\\d\\d) to (${hour}(?: ${minutes})?|\\d{1,2}(?:[:.]\\d\\d)?)${half}${timeEnd}`,
      ),
      (_, from, end) => `from ${toDigits(from)} to ${toDigits(end)}`,
    )
    .replace(
      pattern(`(?<!(?:from|between) )${before}(?:at )?(${anyTime}) (?:until|till) (${anyTime})${timeEnd}`),
      (_, from, end) => `from ${toDigits(from)} to ${toDigits(end)}`,
    )
    .replace(
      pattern(
        `(?<=${before}(?:at|from|to|until|till|${dayWords}),? )(${lateHour} (?:hundred|${minutes})|(?:oh |zero )${hour} hundred)(?: hours)?${timeEnd}`,
      ),
      toDigits,
    )
    // "Move my nine thirty to eleven"
    .replace(
      pattern(`(?<=${before}my )${hour} ${minutes}(?= (?:to|until|on|today|tomorrow|is)\\b|[\\s?.!]*$)`),
      toDigits,
    )
    // "Sorry, I meant ten thirty"
    .replace(pattern(`(?<=\\bi meant (?:at )?)${hour} ${minutes}${half}${timeEnd}`), toDigits)
    // "Set the visit to ten thirty"
    .replace(
      pattern(`(?<=^(?:set|move|push|change|bring|make)(?!\\p{L}).* to )${hour} ${minutes}${half}${timeEnd}`),
      toDigits,
    )
    // "Tuesday two thirty"
    .replace(
      pattern(`(?<=(?:${dayWords}),? )(?:${hour} ${minutes}${half}${periodEnd}|${hour}${half}${timeEnd})`),
      toDigits,
    )
    // "Wednesday 9-11"
    .replace(
      pattern(`(?<=(?:${dayWords}),? )(\\d{1,2}(?:[:.]\\d\\d)?) ?[-–] ?(\\d{1,2}(?:[:.]\\d\\d)?)(?![\\d/.,:-])`),
      'from $1 to $2',
    )
    // "On Monday from ten" names only the beginning.
    .replace(
      pattern(
        `${before}from (?!${simpleTime} (?:to|until|till|and) )(?=${anyTime}(?:[\\s.!]*$|,| (?:for|with|on|about)\\b))`,
      ),
      'at ',
    )
    .replace(
      pattern(`(?<=${before}${evening},? (?:at |around )?)(?!.*(?:[ap]\\.? ?m|[:.]\\d\\d)\\b)(${anyTime})${timeEnd}`),
      (time) => `${toDigits(time)} pm`,
    )
    .replace(dinner, (time) => `${toDigits(time)} pm`)
    .replace(
      pattern(`(?<=${before}at )(${anyTime})(?<! ?[ap]\\.? ?m)(?= (?:on )?${evening}(?!\\p{L}))`),
      (time) => `${toDigits(time)} pm`,
    );
