import { calculateDateReplacement, formatDate, toInstant } from '../../util/dates.ts';
import { BotQueryParam } from '../contract/botQueryRequest.ts';

type Limit = string | number;
/** First and last value that meet a condition. Undefined if there's no limit. */
type Range = readonly [first: Limit | undefined, last: Limit | undefined];

const isDay = (text: string) => /^\d{4}-\d\d-\d\d$/.test(text);

function readLimit(value: unknown): Limit {
  const text = String(value);
  return /^\d+(?:\.\d+)?$/.test(text) ? Number(text) : (calculateDateReplacement(text) ?? text);
}

/** Returns the next or previous value. "Over 50k" begins at 50,001. Moments hardly ever equal their limit. */
function shift(limit: Limit, by: number): Limit {
  if (typeof limit === 'number') return limit + by;
  if (!isDay(limit)) return limit;
  const day = new Date(toInstant(limit));
  return formatDate(new Date(day.getFullYear(), day.getMonth(), day.getDate() + by));
}

/** Returns undefined for conditions without an order, such as words in a name. */
function rangeOf({ operator, value }: BotQueryParam): Range | undefined {
  const [first = '', last = first] = (operator === 'between' ? String(value).split('::') : [value]).map(readLimit);
  const ranges: Readonly<Record<string, Range>> = {
    between: [first, last],
    equals: [first, first],
    gt: [shift(first, 1), undefined],
    gte: [first, undefined],
    lt: [undefined, shift(first, -1)],
    lte: [undefined, first],
  };
  return ranges[operator];
}

const orderOf = (limit: Limit) => (typeof limit === 'number' ? limit : toInstant(limit));

/** Returns the limit that more values exceed. */
const pick = (one: Limit | undefined, other: Limit | undefined, isFirst: boolean) =>
  one === undefined || (other !== undefined && orderOf(other) > orderOf(one) === isFirst) ? other : one;

const codesOf = ({ operator, value }: BotQueryParam) =>
  operator === 'equals' || operator === 'in' ? String(value).split(',') : undefined;

/** Returns a condition for one of several values, with the user's words for both conditions that it replaces. */
function listParam(one: BotQueryParam, other: BotQueryParam, codes: readonly unknown[]): BotQueryParam {
  const words = [one.words, other.words].filter(Boolean).join(', ') || undefined;
  return new BotQueryParam(one.id, 'in', codes.join(','), 0, 'and', words);
}

/** Returns a condition that means the same as two for one attribute. Undefined if there's none. */
export function joinParam(one: BotQueryParam, other: BotQueryParam): BotQueryParam | undefined {
  if (one.operator === 'notnull') return other;
  if (other.operator === 'notnull') return one;
  const [codes, otherCodes] = [codesOf(one), codesOf(other)];
  if (codes && otherCodes) {
    const common = codes.filter((code) => otherCodes.includes(code));
    if (common.length === codes.length && !other.words) return one;
    if (common.length === otherCodes.length && !one.words) return other;
    return common.length > 0 ? listParam(one, other, common) : undefined;
  }
  const [range, otherRange] = [rangeOf(one), rangeOf(other)];
  if (!range || !otherRange) return undefined;
  const [first, last] = [pick(range[0], otherRange[0], true), pick(range[1], otherRange[1], false)];
  const isSame = (each: Range) => each[0] === first && each[1] === last;
  if (isSame(range)) return one;
  if (isSame(otherRange)) return other;
  if (first === undefined || last === undefined || orderOf(first) > orderOf(last)) return undefined;
  return first === last
    ? new BotQueryParam(one.id, 'equals', first)
    : new BotQueryParam(one.id, 'between', `${first}::${last}`);
}

/**
 * Adds the conditions for a word to those for others. Searches only support one condition for each attribute, so it joins
 * them: "overdue tasks due this week" were due before today. Undefined if that's impossible.
 */
export function joinParams(
  params: readonly BotQueryParam[],
  added: readonly BotQueryParam[],
): readonly BotQueryParam[] | undefined {
  const joined = [...params];
  for (const [index, param] of added.entries()) {
    const at = joined.findIndex(({ id }) => id === param.id);
    const earlier = joined[at];
    const isAlternative = [param, added[index + 1], earlier, joined[at + 1]].some((each) => each?.conjunction === 'or');
    const both = earlier && !isAlternative ? joinParam(earlier, param) : undefined;
    if (earlier && !both) return undefined;
    joined.splice(at < 0 ? joined.length : at, 1, both ?? param);
  }
  return joined;
}

/**
 * Adds further values to conditions, as in "deals in proposal or negotiation". Undefined if there's no such condition.
 */
export function addAlternatives(
  params: readonly BotQueryParam[],
  added: readonly BotQueryParam[],
): readonly BotQueryParam[] | undefined {
  const joined = [...params];
  for (const param of added) {
    const at = joined.findIndex(({ id }) => id === param.id);
    const earlier = joined[at];
    const codes = [earlier && codesOf(earlier), codesOf(param)];
    const isPossible = codes.every((each) => each !== undefined) && param.conjunction === 'and';
    if (!earlier || !isPossible || joined[at + 1]?.conjunction === 'or') return undefined;
    joined[at] = listParam(earlier, param, codes.flat());
  }
  return joined;
}
