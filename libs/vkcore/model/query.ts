import { calculateDateReplacement, replaceDates } from '../util/dates.ts';
import type { QueryValues } from '../util/values.ts';
import type { Attribute } from './attribute.ts';
import type { QueryJson } from './definitionJson.ts';
import { QueryParam } from './queryParam.ts';
import { isEmptyValue, type QuerySet } from './querySet.ts';
import type { ShapedTypeDefinition } from './shapedTypeDefinition.ts';

/** A named query of a shape. */
export class Query {
  readonly id: string;
  readonly type: QueryJson['type'];
  /** The server's finder that runs the query. Undefined for a query by example. */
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

  /** Whether the device can evaluate the query itself. It can't evaluate finders. */
  isQuery(): boolean {
    return this.type === 'qbe';
  }

  /**
   * Returns the value of each parameter: the caller's, or the parameter's own. A list means that any of its values
   * matches. Dynamic parameters come last, and override those of the query.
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

  /** Returns the conditions on the type's attributes, for the server's query text and for the local database. */
  calculateQBEQuerySet(
    queryValues: QueryValues | undefined,
    shapedType: ShapedTypeDefinition,
    dynamicParams: readonly QueryParam[] = [],
  ): QuerySet {
    const conditions: QuerySet = new Map();
    const { attributes } = shapedType.typeDefinition;
    const values = this.calculateQueryMap(queryValues, dynamicParams, attributes);
    // The parameters of a finder are variables, not attributes.
    for (const { id, operator, conjunction } of [...(this.isQuery() ? this.params : []), ...dynamicParams]) {
      if (!values.has(id) || !attributes.has(id)) continue;
      const value = values.get(id);
      conditions.set(id, { operator: Array.isArray(value) ? 'in' : operator, value, conjunction });
    }
    return conditions;
  }

  /** Undefined if the text isn't a date token. */
  calculateDateReplacement(text: string): string | undefined {
    return calculateDateReplacement(text);
  }
}

/**
 * Returns the named queries of a type. If there are none, returns an empty query, for requests that only have their own
 * conditions.
 */
export function findQueries({ queries }: ShapedTypeDefinition, names: readonly string[]): readonly Query[] {
  const named = names.flatMap((name) => queries.get(name) ?? []);
  return named.length > 0 ? named : [new Query({ id: '', type: 'qbe' })];
}

/**
 * Returns the attributes that a text search must skip, because one of the queries requires certain values for them.
 * Otherwise, searching a list of accounts in one city would find accounts in other cities.
 */
export function findFixedAttributes(queries: readonly Query[]): readonly string[] {
  const params = queries.flatMap((query) => query.params);
  const fixedIds = new Set(params.flatMap(({ id, value }) => (isEmptyValue(value) ? [] : id)));
  // The first of several alternatives must stay, or the others would be joined to the condition before it.
  const isAlternative = ({ value, conjunction }: QueryParam) =>
    isEmptyValue(value) && conjunction?.toLowerCase() === 'or';
  return params.flatMap((param) => (isAlternative(param) && fixedIds.has(param.id) ? param.id : []));
}
