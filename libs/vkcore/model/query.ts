import { calculateDateReplacement, replaceDates } from '../util/dates.ts';
import type { QueryValues } from '../util/values.ts';
import type { Attribute } from './attribute.ts';
import type { QueryJson } from './definitionJson.ts';
import { QueryParam } from './queryParam.ts';
import { isEmptyValue, type QuerySet } from './querySet.ts';
import type { ShapedTypeDefinition } from './shapedTypeDefinition.ts';

/** A query that a shape offers by name. */
export class Query {
  readonly id: string;
  readonly type: QueryJson['type'];
  /** The server's finder that runs it. Undefined for a query by example. */
  readonly finder: string | undefined;
  readonly params: readonly QueryParam[];

  constructor(json: QueryJson) {
    this.id = json.id;
    this.type = json.type;
    this.finder = json.type === 'finder' ? json.finder : undefined;
    this.params = (json.params ?? []).map((param) => new QueryParam(param));
  }

  getId(): string {
    return this.id;
  }

  getParams(): readonly QueryParam[] {
    return this.params;
  }

  /** Whether records can be held against it on the device, which they can't against a finder. */
  isQuery(): boolean {
    return this.type === 'qbe';
  }

  /**
   * The value of each parameter, a list where any of several will do: the caller's, else the parameter's own. Dynamic
   * parameters follow, and win over the query's.
   */
  calculateQueryMap(
    queryValues: QueryValues = {},
    dynamicParams: readonly QueryParam[] = [],
    attributes?: ReadonlyMap<string, Attribute>,
  ): ReadonlyMap<string, unknown> {
    const values = new Map<string, unknown>();
    for (const { id, value } of this.params) values.set(id, queryValues[id] ?? value);
    for (const { id, value } of dynamicParams) values.set(id, value);
    for (const [id, value] of values) {
      if (isEmptyValue(value)) values.delete(id);
      else values.set(id, replaceDates(value, attributes?.get(id)?.type));
    }
    return values;
  }

  /** The conditions on attributes that the type knows, for the server's query text and for the local database. */
  calculateQBEQuerySet(
    queryValues: QueryValues | undefined,
    shapedType: ShapedTypeDefinition,
    dynamicParams: readonly QueryParam[] = [],
  ): QuerySet {
    const set: QuerySet = new Map();
    const { attributes } = shapedType.typeDefinition;
    const values = this.calculateQueryMap(queryValues, dynamicParams, attributes);
    // A finder's parameters are its variables and say nothing of attributes.
    for (const { id, operator, conjunction } of [...(this.isQuery() ? this.params : []), ...dynamicParams]) {
      if (!values.has(id) || !attributes.has(id)) continue;
      const value = values.get(id);
      set.set(id, { operator: Array.isArray(value) ? 'in' : operator, value, conjunction });
    }
    return set;
  }

  /** Undefined when the text is no date token. */
  calculateDateReplacement(text: string): string | undefined {
    return calculateDateReplacement(text);
  }
}

/** The named queries of a type. Without any, one that takes a request's own conditions alone. */
export function findQueries({ queries }: ShapedTypeDefinition, names: readonly string[]): readonly Query[] {
  const named = names.flatMap((name) => queries.get(name) ?? []);
  return named.length > 0 ? named : [new Query({ id: '', type: 'qbe' })];
}

/**
 * Attributes in which a text is not looked for, though one query would: another says itself what they must be. A list of
 * accounts in one city stays one when it is searched.
 */
export function findSettled(queries: readonly Query[]): readonly string[] {
  const params = queries.flatMap((query) => query.params);
  const settled = new Set(params.flatMap(({ id, value }) => (isEmptyValue(value) ? [] : id)));
  // Without the first of several alternatives, the others would be joined to what stands before it.
  const isAlternative = ({ value, conjunction }: QueryParam) =>
    isEmptyValue(value) && conjunction?.toLowerCase() === 'or';
  return params.flatMap((param) => (isAlternative(param) && settled.has(param.id) ? param.id : []));
}
