import type { ListConditions } from '../../data/manager/listConditions.ts';
import { Query } from '../../model/query.ts';
import { QueryParam } from '../../model/queryParam.ts';
import { isEmptyValue } from '../../model/querySet.ts';
import type { TypeDefinition } from '../../model/typeDefinition.ts';
import { getConditions } from './criteria.ts';
import { toLocalOperator } from './operators.ts';

/** A criterion of a saved search, as the search service or GraphQL tells it. */
interface SavedCriterion {
  readonly attribute?: string;
  readonly op?: string | undefined;
  readonly value?: unknown;
  readonly values?: readonly unknown[];
  readonly criteria?: readonly SavedCriterion[];
}

/** Both sides mean the same by them. A range of the service lacks its end, which the device's has. */
const sharedOperators: readonly unknown[] = ['$eq', '$ne', '$in', '$gt', '$ge', '$lt', '$le', '$sw', '$co'];

/** A midnight counted from today's, such as "now/d-30d". */
const midnight = /^now\/d(?:([+-]\d+)d)?$/;

/** What a record must meet for a saved search to find it, as far as the device can judge that. */
export function toListConditions(
  search: SavedCriterion | undefined,
  { attributes }: TypeDefinition,
  toAttribute: (field: string) => string | undefined,
): ListConditions {
  const params = new Map<string, QueryParam>();
  const criteria = getConditions(search);
  for (const { attribute: field = '', op, value, values } of criteria) {
    const id = toAttribute(field);
    const wanted = values ?? toLocalValue(value);
    // Whose records are searched is no value of the records.
    const isJudged =
      id !== undefined && attributes.has(id) && !id.endsWith('RecordSet') && sharedOperators.includes(op);
    // A query has one condition for each attribute.
    if (!isJudged || isEmptyValue(wanted) || params.has(id)) continue;
    params.set(id, new QueryParam({ id, operator: toLocalOperator(op) ?? 'equals', value: wanted }));
  }
  const query = Object.assign(new Query({ id: '', type: 'qbe' }), { params: [...params.values()] });
  return {
    query: params.size > 0 ? query : undefined,
    queryValues: {},
    hasFinder: false,
    isPartial: params.size < criteria.length,
  };
}

/** Undefined for a moment that only the server can tell. */
function toLocalValue(value: unknown): unknown {
  if (typeof value !== 'string' || !/^now\b/.test(value)) return value;
  const [isMidnight, days = ''] = midnight.exec(value) ?? [];
  return isMidnight && `[$sysdate${days}]`;
}
