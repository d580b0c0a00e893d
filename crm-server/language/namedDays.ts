import type { JsonObject } from '../route.ts';
import type { Found } from './notation.ts';
import type { Sentence } from './sentence.ts';
import type { ReadSpan } from './values/dates/readSpan.ts';
import type { Span } from './values/userTime.ts';

/**
 * Returns the last day ahead that a text names, as in "she's back on Monday". "Then" and "that day" can refer to it in the next
 * sentence.
 */
export function findNamedDay(sentence: Sentence, from = 0, to = sentence.words.length): JsonObject | undefined {
  const { time } = sentence.context;
  const today = time.dayAway(0);
  const spans: Span[] = [];
  for (let at = from; at < to; at++) {
    const [longest] = sentence.read('days', at).toSorted((one, other) => other.end - one.end);
    const read = longest?.found.find(({ slot }) => slot === 'day' || slot === 'period')?.value as ReadSpan | undefined;
    if (read) spans.push(read(time, false));
    // "The day after tomorrow" isn't tomorrow.
    if (longest) at = longest.end - 1;
  }
  const last = spans.findLast(({ startDate, fromList }) => !fromList && startDate > today.endDate);
  return last && { startDate: last.startDate, endDate: last.endDate };
}

const plans: readonly unknown[] = ['tasks', 'appointments'];
const days = ['day', 'period', 'partOfDay', 'clock', 'exactTime', 'delay', 'pronoun'];

/** Reads "then" at the end of a new plan as a day. It's only a filler if the conversation is about no day. */
export function addThen(sentence: Sentence, intent: string, found: readonly Found[]): readonly Found[] {
  const at = sentence.words.length - 1;
  const isPlan =
    intent === 'Create Sales Records' && found.some(({ slot, value }) => slot === 'type' && plans.includes(value));
  const isInText = ({ from, to }: Found) =>
    found.some((each) => each.slot === 'text' && each.from <= from && to <= each.to);
  const hasDay = found.some((each) => each.to > at || (days.includes(each.slot) && !isInText(each)));
  const [reading] = isPlan && !hasDay ? sentence.read('then', at) : [];
  return (reading?.found ?? []).reduce<readonly Found[]>(
    (all, each) => [
      ...all,
      {
        ...each,
        slot: 'day',
        value: (...when: Parameters<ReadSpan>) => ({ ...(each.value as ReadSpan)(...when), isOptional: true }),
      },
    ],
    found,
  );
}
