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
    return (record) => parts[op === '$and' ? 'every' : 'some']((meets) => meets(record));
  }
  const field = entity.field(attribute);
  const holds = parseTest(criterion, field);
  return (record) => holds(field.valuesOf(record));
}

function parseTest(criterion: JsonObject, { kind }: Field): (values: readonly Json[]) => boolean {
  const { op, value, values, value1, value2, distance } = criterion;
  const comparable = (each: Json | undefined) => toComparable(each, kind);
  const some = (test: (own: string | number) => boolean) => (actual: readonly Json[]) =>
    actual.map(comparable).some(test);
  const wanted = comparable(value);
  const several = (Array.isArray(values) ? values : [value]).map(comparable);
  const equals = some((own) => own === wanted);
  switch (op) {
    case '$eq':
      return equals;
    case '$ne':
      return (actual) => !equals(actual);
    case '$gt':
      return some((own) => own > wanted);
    case '$ge':
      return some((own) => own >= wanted);
    case '$lt':
      return some((own) => own < wanted);
    case '$le':
      return some((own) => own <= wanted);
    case '$wi': {
      const [from, to] = [comparable(value1), comparable(value2)];
      return some((own) => own >= from && own < to);
    }
    case '$sw':
      return some((own) => String(own).startsWith(String(wanted)));
    case '$ew':
      return some((own) => String(own).endsWith(String(wanted)));
    case '$co':
      return some((own) => String(own).includes(String(wanted)));
    case '$in':
      return some((own) => several.includes(own));
    case '$all':
      return (actual) => several.every((each) => actual.map(comparable).includes(each));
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
