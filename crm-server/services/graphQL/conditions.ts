import { memberOf } from '../../memberOf.ts';
import { isJsonObject, type Json, type JsonObject, Refusal } from '../../route.ts';

const comparisons: Readonly<Record<string, string>> = {
  NEQ: '$ne',
  GT: '$gt',
  GTE: '$ge',
  LT: '$lt',
  LTE: '$le',
  STARTSWITH: '$sw',
  CONTAINS: '$co',
  ENDSWITH: '$ew',
};

/** Converts an argument such as `Name:"A"` or `Revenue:{oper:GTE,value:1000}` to a criterion of the search service. */
export function toCriterion([attribute, condition]: readonly [string, Json]): JsonObject {
  if (!isJsonObject(condition)) return { attribute, op: '$eq', value: condition };
  const { oper, value = null, value2 = null } = condition;
  if (oper === 'IN') return { attribute, op: '$in', values: String(value).split(',') };
  if (oper === 'BETWEEN') {
    // Ranges include their end, except for ends relative to now: "now/d+1d" is the start of tomorrow, which isn't part
    // of today anymore.
    const end = { attribute, op: String(value2).startsWith('now') ? '$lt' : '$le', value: value2 };
    return { op: '$and', criteria: [{ attribute, op: '$ge', value }, end] };
  }
  const op = memberOf(comparisons, String(oper));
  if (!op) throw new Refusal(400, `There is no operator ${JSON.stringify(oper)}`);
  return { attribute, op, value };
}

/** Converts `{Name:asc}` to a sort order of the search service. */
export function toSort(sort: Json | undefined): readonly JsonObject[] {
  return Object.entries(isJsonObject(sort) ? sort : {}).map(([name, direction]) => ({
    attribute: name === 'RelevanceScore' ? '_score' : name,
    direction: direction === 'asc' || direction === 'desc' ? `${direction}ending` : direction,
  }));
}
