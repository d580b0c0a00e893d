import { formatDate, replaceDates, toInstant } from '../../util/dates.ts';
import { BotQueryParam } from '../contract/botQueryRequest.ts';

/** A limit of a range as text, and as a number for comparisons. */
interface Limit {
  readonly text: string;
  readonly order: number;
}

interface Range {
  readonly from?: Limit;
  readonly to?: Limit;
}

const isDay = (text: string) => /^\d{4}-\d\d-\d\d$/.test(text);

function toLimit(text: string): Limit {
  const moment = toInstant(text);
  return { text, order: Number.isNaN(moment) ? Number(text) : moment };
}

/** Returns the next or the previous day, for limits that exclude the day itself. Amounts and times stay the same. */
function toNeighbor(text: string, days: 1 | -1): Limit {
  if (!isDay(text)) return toLimit(text);
  const date = new Date(toInstant(text));
  date.setDate(date.getDate() + days);
  return toLimit(formatDate(date));
}

/** Returns the dates or amounts that meet a condition. Undefined for conditions on other values. */
function findRange({ operator, value }: BotQueryParam): Range | undefined {
  const text = String(replaceDates(value, String(value).includes('datetime') ? 'datetime' : 'date'));
  const [first = '', last = first] = text.split('::');
  // Digits as text can be a code, which can't be compared.
  const isComparable = operator !== 'equals' || typeof value === 'number' || !Number.isNaN(toInstant(first));
  if (!isComparable || Number.isNaN(toLimit(first).order)) return undefined;
  switch (operator) {
    case 'equals':
    case 'between':
      return { from: toLimit(first), to: toLimit(last) };
    case 'gt':
      return { from: toNeighbor(first, 1) };
    case 'gte':
      return { from: toLimit(first) };
    case 'lt':
      return { to: toNeighbor(first, -1) };
    case 'lte':
      return { to: toLimit(first) };
    default:
      return undefined;
  }
}

const highest = (one: Limit | undefined, other: Limit | undefined) =>
  one && other ? (one.order >= other.order ? one : other) : (one ?? other);
const lowest = (one: Limit | undefined, other: Limit | undefined) =>
  one && other ? (one.order <= other.order ? one : other) : (one ?? other);

/** Returns the range that covers both ranges, as in "overdue or due today". Undefined if there's a gap between them. */
function joinAlternatives(one: Range, other: Range): Range | undefined {
  const touches = (first: Range, second: Range) =>
    // A day ends a millisecond before the next one begins.
    !first.to || !second.from || toNeighbor(first.to.text, 1).order + 1 >= second.from.order;
  if (!touches(one, other) || !touches(other, one)) return undefined;
  const from = one.from && other.from && lowest(one.from, other.from);
  const to = one.to && other.to && highest(one.to, other.to);
  return { ...(from && { from }), ...(to && { to }) };
}

/**
 * Joins two ranges. "Today or tomorrow" means both days, "Tuesday" in "Tuesday next week" only that day, and "over 50k and
 * under 100k" the amounts between. Undefined for separate periods, such as "Monday or Friday".
 */
function joinRanges(one: Range, other: Range): Range | undefined {
  const [from, to] = [highest(one.from, other.from), lowest(one.to, other.to)];
  if (!one.from || !one.to || !other.from || !other.to || !from || !to) {
    // No record can be in both ranges, as in "overdue or due today", so one of them is enough.
    if (from && to && from.order > to.order) return joinAlternatives(one, other);
    return { ...(from && { from }), ...(to && { to }) };
  }
  const isInside = [one, other].some((range) => range.from?.order === from.order && range.to?.order === to.order);
  if (isInside) return { from, to };
  const gap = isDay(to.text) ? new Date(from.order).setDate(new Date(from.order).getDate() - 1) : from.order - 1;
  const [start, end] = [lowest(one.from, other.from), highest(one.to, other.to)];
  return to.order >= gap && start && end ? { from: start, to: end } : undefined;
}

/**
 * Joins two conditions on the same attribute. Undefined if a single condition can't express them. With `isAlternative`,
 * records only have to meet one of them.
 */
export function joinConditions(
  one: BotQueryParam,
  other: BotQueryParam,
  isAlternative = false,
): BotQueryParam | undefined {
  if (one.operator === other.operator && one.value === other.value) return one;
  const [range, otherRange] = [findRange(one), findRange(other)];
  if (range && otherRange) {
    const { from, to } = (isAlternative ? joinAlternatives : joinRanges)(range, otherRange) ?? {};
    if (!from || !to) {
      const limit = from ?? to;
      return limit && new BotQueryParam(one.id, from ? 'gte' : 'lte', limit.text);
    }
    return new BotQueryParam(one.id, 'between', `${from.text}::${to.text}`);
  }
  const isList = ({ operator }: BotQueryParam) => operator === 'equals' || operator === 'in';
  if (range || otherRange || !isList(one) || !isList(other)) return undefined;
  const values = [one, other].flatMap(({ value }) => String(value).split(','));
  return new BotQueryParam(one.id, 'in', [...new Set(values)].join(','));
}

/**
 * Joins conditions on the same attribute, because searches only apply one per attribute. If two can't be joined, keeps
 * the first.
 */
export function combineConditions(
  params: readonly BotQueryParam[],
  alternatives: ReadonlySet<BotQueryParam> = new Set(),
): BotQueryParam[] {
  const combined = new Map<string, BotQueryParam>();
  const alternativeIds = new Set([...alternatives].map(({ id }) => id));
  for (const param of params) {
    const current = combined.get(param.id);
    combined.set(param.id, current ? (joinConditions(current, param, alternativeIds.has(param.id)) ?? current) : param);
  }
  return [...combined.values()];
}
