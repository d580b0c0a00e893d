import dayjs from 'dayjs';
import { foldText } from 'platform';
import type { Query } from '../../model/query.ts';
import { splitSearches } from '../../model/querySet.ts';
import { splitValues } from '../../model/restQuery.ts';
import type { TypeDefinition } from '../../model/typeDefinition.ts';
import { toInstant } from '../../util/dates.ts';
import { toComparableNumber } from '../../util/exactNumbers.ts';
import type { QueryValues, RecordValues } from '../../util/values.ts';
import { toFlag } from '../sql/indexValues.ts';

/**
 * Whether a record belongs to a list. An attribute that it lacks does not speak against it: the server may still fill it
 * in. It does when the caller gave its value, such as the account in a list of its contacts, unless only a part of the
 * record's values is known.
 */
export type QueryTest = (record: RecordValues, isPart?: boolean) => boolean;

type ValueTest = (value: unknown) => boolean;

/** Tests as local queries do, so that a record is in the same lists whether they find it or it is added to them. */
export function createQueryTest(
  query: Query,
  given: QueryValues | undefined,
  { attributes }: Pick<TypeDefinition, 'attributes'>,
): QueryTest {
  const values = query.calculateQueryMap(given);
  // A run of "or" is one group with the condition before it. All groups have to hold.
  const groups: AttributeCondition[][] = [];
  // What a finder does is the server's secret.
  for (const { id, operator, conjunction } of query.isQuery() ? query.getParams() : []) {
    const attribute = attributes.get(id);
    if (!values.has(id) || !attribute) continue;
    const condition = { id, operator, value: values.get(id), type: attribute.type };
    const last = groups.at(-1);
    if (last && conjunction?.toLowerCase() === 'or') last.push(condition);
    else groups.push([condition]);
  }
  const tests = splitSearches(groups).map((group) =>
    group.map(({ id, operator, value, type }): QueryTest => {
      const holds = createValueTest(operator, value, type);
      const isGiven = given?.[id] !== undefined;
      return (record, isPart) => (Object.hasOwn(record, id) || (isGiven && !isPart) ? holds(record[id]) : true);
    }),
  );
  return (record, isPart) => tests.every((group) => group.some((test) => test(record, isPart)));
}

interface AttributeCondition {
  readonly id: string;
  readonly operator: string | undefined;
  readonly value: unknown;
  readonly type: string;
}

function createValueTest(operator = 'equals', wanted: unknown, type: string): ValueTest {
  const text = String(wanted);
  const known =
    (test: ValueTest): ValueTest =>
    (value) =>
      !isMissing(value) && test(value);
  const equalsAny = (parts: readonly unknown[]) => {
    const comparable = new Set(parts.map((part) => toComparable(part, type)));
    return known((value) => comparable.has(toComparable(value, type)));
  };
  const compare = (limit: string, holds: (difference: number) => boolean) => {
    const other = toComparable(limit, type);
    return known((value) => {
      const own = toComparable(value, type);
      const isAlike = (typeof own === 'string') === (typeof other === 'string');
      return isAlike && holds(own === other ? 0 : own > other ? 1 : -1);
    });
  };
  const like = (pattern: string) => {
    const expression = foldText(pattern)
      .replace(/[\\^$.*+?()[\]{}|]/g, '\\$&')
      .replaceAll('%', '.*')
      .replaceAll('_', '.');
    const matcher = new RegExp(`^${expression}$`, 's');
    return known((value) => matcher.test(foldText(String(value))));
  };
  const holdsText = (test: (own: string, wanted: string) => boolean) =>
    known((value) => test(foldText(String(value)), foldText(text)));
  if (Array.isArray(wanted)) return equalsAny(wanted);
  switch (operator.toLowerCase()) {
    case 'equals':
      return equalsAny([wanted]);
    case 'notequals':
      return not(equalsAny([wanted]));
    case 'in':
      return equalsAny(splitValues(wanted));
    case 'gt':
      return compare(text, (difference) => difference > 0);
    case 'gte':
      return compare(text, (difference) => difference >= 0);
    case 'lt':
      return compare(text, (difference) => difference < 0);
    case 'lte':
      return compare(text, (difference) => difference <= 0);
    case 'between': {
      const [from = '', to = from] = text.split('::');
      const [isAfter, isBefore] = [compare(from, (d) => d >= 0), compare(to, (d) => d <= 0)];
      return (value) => isAfter(value) && isBefore(value);
    }
    case 'like':
      return like(text);
    case 'startswith':
      return holdsText((own, start) => own.startsWith(start));
    case 'contains':
      return holdsText((own, part) => own.includes(part));
    case 'notnull':
      return not(isMissing);
    case 'is':
      return text === 'null' ? isMissing : equalsAny([wanted]);
    case 'isnot':
      return not(text === 'null' ? isMissing : equalsAny([wanted]));
    default:
      return () => true;
  }
}

const isMissing: ValueTest = (value) => value === undefined || value === null || value === '';

const not =
  (test: ValueTest): ValueTest =>
  (value) =>
    !test(value);

function toComparable(value: unknown, type: string): string | number | bigint {
  const text = String(value).toLowerCase();
  if (type === 'string') return text;
  const number = toNumber(value, type, text);
  // Keys of records that the server does not know are texts.
  return Number.isNaN(number) ? text : number;
}

function toNumber(value: unknown, type: string, text: string): number | bigint {
  if (type === 'datetime') return toInstant(value);
  return type === 'date'
    ? dayjs(String(value)).valueOf()
    : toComparableNumber(toFlag(typeof value === 'boolean' ? Number(value) : text));
}
