import { correctSpelling } from './spelling.ts';
import { amountWords } from './spokenAmounts.ts';
import { dayWords, lengthWords, timeWords } from './spokenTimes.ts';

const isolate = (pattern: string) => `(?<![\\p{L}\\p{N}])(?:${pattern})(?![\\p{L}\\p{N}])`;

const strongRetraction =
  "i mean|i meant|make that|scratch that|or rather|my mistake|(?:no|sorry|oh|actually|hang on|hold on|wait)[\\s,.!–-]+(?:no|sorry|wait|actually|hang on|hold on|make it|it['’]s)";
const retraction = new RegExp(
  `(?:\\s*[,.;–-]+\\s*(?:no(?! (?:rush|hurry|problem|worries|need|bother|matter|idea)\\b)|nope|nah|sorry|wait|hang on|hold on|actually|rather|oops|correction)|\\s+(?:${strongRetraction}|sorry|actually|wait|no|nope|nah))(?![\\p{L}\\p{N}])(?:[\\s,.!–-]+(?:no|sorry|wait|actually|hang on|hold on|i mean|i meant|make (?:it|that)|it['’]s|oh|that['’]s)(?![\\p{L}\\p{N}]))*[\\s,.!–-]+(?:(?:on|at|for|with|to|by|from) )?`,
  'giu',
);

const personVerbs = 'call|ring|phone|text|email|message|meet|see|visit|ask|tell|with|for';
const calendarNames =
  'monday|tuesday|wednesday|thursday|friday|saturday|sunday|january|february|march|april|may|june|july|august|september|october|november|december';
const capitalizedCalendarNames = calendarNames.replace(/(?<=^|\|)\p{L}/gu, (letter) => letter.toUpperCase());
const capitalizedName = `(?!(?:${capitalizedCalendarNames}|I['’]\\p{L}+)\\b)\\p{Lu}[\\p{L}’'-]+`;
const capitalizedNames = `${capitalizedName}(?: ${capitalizedName})*`;
const afterName = `on|at|about|for|to|by|in|from|next|this|the|today|tomorrow|${calendarNames}`;
const otherWords =
  "i|he|she|it|we|they|you|that|this|there|who|what|when|where|how|my|his|her|their|our|your|the|an?|not|no|yes|can|can['’]?t|could|will|won['’]?t|would|should|do|don['’]?t|did|is|are|was|were|have|has|had|if|and|or|but|so|just|then|please|thanks|answer|only|also|maybe|leave|forget|cancel|never|make|change|move|put|call|ring|phone|text|message|email|book|create|add|show|find";
const plainName = `(?!(?:${afterName}|${otherWords})(?!\\p{L}))\\p{L}[\\p{L}’'-]+`;
/**
 * Words for a moment between a name and its correction, as in "with Liam Daly tomorrow at four, no sorry, Liam Barry".
 */
const trailingMoments = new RegExp(
  `(?:[\\s,]+(?:(?:on|at|for|next|this) )*(?:${dayWords}|${timeWords}|\\d{1,2}(?:[:.]\\d\\d)?(?: ?[ap]m)?))+[\\s,]*$`,
  'iu',
);
const hourOrNumber =
  '(?:\\d+(?:[.,:]\\d+)*(?:st|nd|rd|th)?|one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve)';

const typeWords =
  'an? (?:new )?(?:task|to-?do|reminder|appointment|meeting|visit|call|note|lead|deal|opportunity|contact|customer)';

/** A day with a time, which users correct together: "Monday 10, sorry, Tuesday 10". */
const momentWords = `(?:${dayWords}),? (?:${timeWords}|${hourOrNumber}(?: ?[ap]m)?)`;

const isStrongRetraction = (words: string) => new RegExp(strongRetraction, 'iu').test(words);

interface Range {
  readonly from: number;
  readonly to: number;
}

function findLast(pattern: string, text: string, flags = 'giu'): Range | undefined {
  const match = [...text.matchAll(new RegExp(isolate(pattern), flags))].at(-1);
  return match && { from: match.index, to: match.index + match[0].length };
}

/** Finds the corrected value at `start`, and the retracted value of the same kind before `end`. */
function findRetracted(
  text: string,
  end: number,
  start: number,
): readonly [retracted: Range, value: Range, preposition?: string] | undefined {
  const before = text.slice(0, end);
  const readHere = (pattern: string, flags = 'iuy') => {
    const sticky = new RegExp(`(?:${pattern})(?![\\p{L}\\p{N}])`, flags);
    sticky.lastIndex = start;
    const match = sticky.exec(text);
    return match && { from: start, to: start + match[0].length };
  };
  // Nothing but days and times may follow the first value in "at nine on Monday no at ten".
  const isAttached = (range: Range | undefined) =>
    range !== undefined && (range.to === end || text.slice(range.to, end).replace(trailingMoments, '') === '');
  for (const pattern of [momentWords, dayWords, amountWords, lengthWords, timeWords, typeWords]) {
    const [value, retracted] = [readHere(pattern), findLast(pattern, before)];
    // In "a meeting on Monday with no Friday deliveries", "no" takes nothing back.
    const isClear = isAttached(retracted) || !/^\s+(?:no|nope|nah)\s/i.test(text.slice(end, start));
    // "A meeting with Pat, sorry, a call with Pat" repeats the details.
    if (value && retracted && pattern === typeWords && /^ (?:with|for|to|at|about)\b/i.test(text.slice(value.to)))
      return [{ from: retracted.from, to: end }, value];
    if (value && retracted && isClear) return [retracted, value];
  }
  const amount = readHere(amountWords);
  // "Forty, no, forty-five thousand"
  const beginning =
    amount && findLast('(?:\\d[\\d.,]*|twenty|thirty|forty|fifty|sixty|seventy|eighty|ninety)$', before);
  if (beginning) return [beginning, amount];
  const marker = text.slice(end, start);
  const isStrong = isStrongRetraction(marker);
  const number = readHere(hourOrNumber);
  // Speech recognition leaves out the pause in "at 3 no 4" and "with Eoin no Ronan".
  const isReplaced = number
    ? isAttached(findLast(hourOrNumber, before))
    : readHere(capitalizedName, 'uy') !== undefined && findLast(`${capitalizedName}$`, before, 'gu') !== undefined;
  // Without a pause, the "sorry" in "tell Ana sorry" takes nothing back.
  if (!isStrong && !isReplaced && !/^\s*[,.;–-]/.test(marker)) return undefined;
  if (number) {
    const [lastNumber, lastTime] = [findLast(hourOrNumber, before), findLast(timeWords, before)];
    // "At half two, no, three" means three o'clock.
    const isRelative =
      lastTime &&
      lastTime.to === lastNumber?.to &&
      /half|past|quarter|(?:five|ten|twenty)[^\d]* to /i.test(text.slice(lastTime.from, lastTime.to));
    return isRelative ? [lastTime, number, 'at '] : lastNumber && [lastNumber, number];
  }
  const name = readHere(capitalizedNames, 'uy');
  const names = [...before.matchAll(new RegExp(isolate(capitalizedNames), 'gu'))].filter(({ index }) => index > 0);
  const [onlyName] = names;
  if (name && onlyName && names.length === 1) {
    return [{ from: onlyName.index, to: onlyName.index + onlyName[0].length }, name];
  }
  // Without capitals, any word could be a name, so this requires a clear retraction such as "I mean".
  if (!isStrong) return undefined;
  const newName = readHere(`${plainName}(?: ${plainName}){0,2}(?=[\\s.!]*$| (?:${afterName}|he|she|they|who)\\b)`);
  const previousName = findLast(
    `(?<=\\b(?:${personVerbs}) )${plainName}(?: ${plainName}){0,3}$`,
    before.replace(trailingMoments, ''),
  );
  return newName && previousName ? [previousName, newName] : undefined;
}

/** Finds the reason in "Tuesday, no hang on, I've the dentist, Wednesday at 3". */
const excuse = /^(?:i|he|she|they|we|that|it|there)(?:['’]\p{L}+)? [^,.;–]{2,40}[,.;–]\s*(?:so )?/iu;

/** Matches a request that stands on its own, as in "Tuesday, no hang on, I'm away, meet Eoin on Friday". */
const newRequest =
  /^(?:(?:can|could) you |please |just |let['’]?s )*(?:call|ring|phone|text|email|message|meet|see|visit|book|create|add|schedule|plan|remind|log|put|move|show|find|note)\b(?!.*\b(?:it|that|this|him|her|them)\b)|^(?:make|create|add|set)(?: me)? an? (?:task|reminder|to-?do|note|appointment|meeting|visit|call)\b/iu;

const rejectedDay = new RegExp(`(?<!\\p{L})not (?:on )?(?:${dayWords}),? (?:on )?(?=(?:${dayWords})(?!\\p{L}))`, 'iu');

/** Matches the end of "lunch on Friday with Aoife, not Saturday". */
const rejectedEnd = new RegExp(
  `(?<=(?<!\\p{L})(?:${dayWords})(?!\\p{L}).*),? not (?:on )?(?:${dayWords})(?=[\\s.!]*$)`,
  'iu',
);

/**
 * Applies corrections within an utterance: "call Aoife, no sorry, Gerard on Friday" becomes "call Gerard on Friday".
 */
export function withoutRetractions(written: string): string {
  const withoutDay = written.replace(rejectedEnd, '').replace(rejectedDay, '');
  if (withoutDay !== written) return withoutRetractions(withoutDay);
  const { text, toOriginal } = correctSpelling(written);
  for (const { 0: words, index } of text.matchAll(retraction)) {
    const start = index + words.length;
    const startAfterExcuse = start + (excuse.exec(text.slice(start))?.[0].length ?? 0);
    const found =
      index > 0 ? (findRetracted(text, index, start) ?? findRetracted(text, index, startAfterExcuse)) : undefined;
    // The new request replaces everything before it.
    const next = [start, startAfterExcuse].find((each) => newRequest.test(text.slice(each)));
    const [verb = ''] = /\p{L}+/u.exec(text.slice(next)) ?? [];
    // "Call Aoife no call Ciara" repeats the verb.
    const isNext = isStrongRetraction(words) || new RegExp(`^(?:please )?${verb}\\b`, 'i').test(text);
    if (!found && next !== undefined && isNext) return written.slice(toOriginal(next));
    if (!found) continue;
    const [retracted, value, preposition = ''] = found;
    const writtenPart = (from: number, to: number) => written.slice(toOriginal(from), toOriginal(to));
    const before = writtenPart(0, retracted.from) + preposition;
    const after = writtenPart(retracted.to, index) + writtenPart(value.to, text.length);
    return withoutRetractions(before + writtenPart(value.from, value.to) + after);
  }
  return written;
}
