import dayjs from 'dayjs';
import { foldSearchedText, foldText } from 'platform';
import type { Query } from '../../model/query.ts';
import { groupConditions } from '../../model/querySet.ts';
import { splitValues } from '../../model/restQuery.ts';
import type { TypeDefinition } from '../../model/typeDefinition.ts';
import { toInstant } from '../../util/dates.ts';
import { toComparableNumber } from '../../util/exactNumbers.ts';
import { containsWord, toSearchWords } from '../../util/searchText.ts';
import { isChildCollection, type QueryValues, type RecordValues } from '../../util/values.ts';
import { toFlag } from '../sql/indexValues.ts';

/**
 * Tests whether a record belongs to a list. Missing attributes match, because the server may still fill them in. They
 * don't match if the caller passed a value for them, such as the account in a list of its contacts. With `isPart`, only
 * some of the record's values are known, so missing attributes always match. Missing child records only match then.
 */
export type QueryTest = (record: RecordValues, isPart?: boolean) => boolean;

type ValueTest = (value: unknown) => boolean;

/**
 * Creates a test with the same results as a local query. A record must be in the same lists, whether such a query finds
 * it or it's added to them.
 */
export function createQueryTest(
  query: Query,
  queryValues: QueryValues | undefined,
  { attributes, children }: Pick<TypeDefinition, 'attributes' | 'children'>,
): QueryTest {
  const values = query.calculateQueryMap(queryValues);
  // The device can't evaluate finder queries.
  const conditions = (query.isQuery() ? query.getParams() : []).flatMap(({ id, operator, conjunction }) => {
    const [child = '', childAttribute = ''] = id.split('.');
    const attribute = attributes.get(id) ?? children.get(child)?.attributes.get(childAttribute);
    const type = values.has(id) && attribute?.type;
    return type ? [{ id, operator, conjunction, value: values.get(id), type }] : [];
  });
  const tests = groupConditions(conditions, toSearchWords).map((group) =>
    group.map(({ id, operator, value, type }): QueryTest => {
      const holds = createValueTest(operator, value, type);
      if (!attributes.has(id)) return createChildTest(id, holds);
      const isPassed = queryValues?.[id] !== undefined;
      return (record, isPart) => (Object.hasOwn(record, id) || (isPassed && !isPart) ? holds(record[id]) : true);
    }),
  );
  return (record, isPart) => tests.every((group) => group.some((test) => test(record, isPart)));
}

/** Creates a test for records of which a child record has such a value, such as `Participants.PartyId`. */
function createChildTest(id: string, holds: ValueTest): QueryTest {
  const [child = '', attribute = ''] = id.split('.');
  return (record, isPart = false) => {
    const collection = record[child];
    if (!isChildCollection(collection)) return isPart;
    return collection.items.some((item) => holds(item[attribute])) || (isPart && collection.isExcerpt === true);
  };
}

function createValueTest(operator = 'equals', expected: unknown, type: string): ValueTest {
  const text = String(expected);
  const unlessMissing =
    (test: ValueTest): ValueTest =>
    (value) =>
      !isMissing(value) && test(value);
  const equalsAny = (parts: readonly unknown[]) => {
    const comparable = new Set(parts.map((part) => toComparable(part, type)));
    return unlessMissing((value) => comparable.has(toComparable(value, type)));
  };
  const compare = (limit: string, holds: (difference: number) => boolean) => {
    const comparableLimit = toComparable(limit, type);
    return unlessMissing((value) => {
      const comparableValue = toComparable(value, type);
      const haveSameType = (typeof comparableValue === 'string') === (typeof comparableLimit === 'string');
      return (
        haveSameType && holds(comparableValue === comparableLimit ? 0 : comparableValue > comparableLimit ? 1 : -1)
      );
    });
  };
  const like = (pattern: string) => {
    const expression = foldText(pattern)
      .replace(/[\\^$.*+?()[\]{}|]/g, '\\$&')
      .replaceAll('%', '.*')
      .replaceAll('_', '.');
    const matcher = new RegExp(`^${expression}$`, 's');
    return unlessMissing((value) => matcher.test(foldText(String(value))));
  };
  const holdsText = (test: (own: string, wanted: string) => boolean) =>
    unlessMissing((value) => test(foldSearchedText(String(value)), foldText(text)));
  if (Array.isArray(expected)) return equalsAny(expected);
  switch (operator.toLowerCase()) {
    case 'equals':
      return equalsAny([expected]);
    case 'notequals':
      return not(equalsAny([expected]));
    case 'in':
      return equalsAny(splitValues(expected));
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
      return holdsText(containsWord);
    case 'notnull':
      return not(isMissing);
    case 'is':
      return text === 'null' ? isMissing : equalsAny([expected]);
    case 'isnot':
      return not(text === 'null' ? isMissing : equalsAny([expected]));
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
  // Keys of records that the server doesn't know yet are texts.
  return Number.isNaN(number) ? text : number;
}

function toNumber(value: unknown, type: string, text: string): number | bigint {
  if (type === 'datetime') return toInstant(value);
  return type === 'date'
    ? dayjs(String(value)).valueOf()
    : toComparableNumber(toFlag(typeof value === 'boolean' ? Number(value) : text));
}
