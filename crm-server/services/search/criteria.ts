/*
 * Turns a JSON criterion into a function that tells whether a record matches. `parseCriterion`
 * calls itself for groups, and for a single criterion combines the entity's field, which extracts
 * a record's values, with the test that `parseTest` builds for the operator. Parsing finishes
 * before any record is tested, so an unknown field or operator is refused even if there are no
 * records.
 */
import type { Condition } from '../../query/condition.ts';
import { isJsonObject, type Json, type JsonObject, Refusal } from '../../route.ts';
import type { Entity, Field } from './entity.ts';
import { distanceFrom, toComparable } from './values.ts';

/** Reads a criterion or a group of criteria. Without one, all records match. */
export function parseCriterion(criterion: Json | undefined, entity: Entity): Condition {
  if (criterion === undefined || criterion === null) return () => true;
  if (!isJsonObject(criterion)) throw new Refusal(400, 'A criterion is an object');
  const { op, criteria, attribute } = criterion;
  if (op === '$and' || op === '$or') {
    if (!Array.isArray(criteria)) throw new Refusal(400, `"${op}" needs criteria`);
    const parts = criteria.map((part) => parseCriterion(part, entity));
    // An empty list of criteria matches every record with "$and" and none with "$or".
    return (record) => parts[op === '$and' ? 'every' : 'some']((meets) => meets(record));
  }
  const field = entity.field(attribute);
  const test = parseTest(criterion, field);
  return (record) => test(field.valuesOf(record));
}

function parseTest(criterion: JsonObject, { kind }: Field): (values: readonly Json[]) => boolean {
  const { op, value, values, value1, value2, distance } = criterion;
  const comparable = (each: Json | undefined) => toComparable(each, kind);
  // One matching value is enough, so a record without values fails these tests, including "$lt"
  // and "$le".
  const anyValue = (test: (own: string | number) => boolean) => (actual: readonly Json[]) =>
    actual.map(comparable).some(test);
  // Evaluated for every operator, also for those without a `value` such as "$npr", so
  // `toComparable` has to accept undefined.
  const expected = comparable(value);
  const expectedValues = (Array.isArray(values) ? values : [value]).map(comparable);
  const equals = anyValue((recordValue) => recordValue === expected);
  switch (op) {
    case '$eq':
      return equals;
    case '$ne':
      // Negates the whole test instead of comparing value by value. Records without a value
      // therefore match, and one with several values fails as soon as one of them is equal.
      return (actual) => !equals(actual);
    case '$gt':
      return anyValue((recordValue) => recordValue > expected);
    case '$ge':
      return anyValue((recordValue) => recordValue >= expected);
    case '$lt':
      return anyValue((recordValue) => recordValue < expected);
    case '$le':
      return anyValue((recordValue) => recordValue <= expected);
    case '$wi': {
      const [from, to] = [comparable(value1), comparable(value2)];
      // The end is excluded: from 2026-01-31 to 2026-02-28 finds 1 February but not 28 February.
      return anyValue((recordValue) => recordValue >= from && recordValue < to);
    }
    case '$sw':
      return anyValue((recordValue) => String(recordValue).startsWith(String(expected)));
    case '$ew':
      return anyValue((recordValue) => String(recordValue).endsWith(String(expected)));
    case '$co':
      return anyValue((recordValue) => String(recordValue).includes(String(expected)));
    case '$in':
      return anyValue((recordValue) => expectedValues.includes(recordValue));
    case '$all':
      // Reverses the direction of "$in": each expected value must occur among the record's values,
      // which may include others.
      return (actual) => expectedValues.every((each) => actual.map(comparable).includes(each));
    case '$npr':
      return (actual) => actual.length === 0;
    case '$geod': {
      const measure = distanceFrom(criterion);
      return (actual) => actual.some((place) => measure(place) <= Number(distance));
    }
    default:
      throw new Refusal(400, `There is no operator ${JSON.stringify(op)}`);
  }
}
