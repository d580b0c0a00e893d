import { records } from '../constants/records.ts';
import type { QueryValues } from '../util/values.ts';
import { findQueries } from './query.ts';
import { QueryParam } from './queryParam.ts';
import type { QuerySet } from './querySet.ts';
import { toFinderValue, toRestQuery } from './restQuery.ts';
import type { ShapedTypeDefinition } from './shapedTypeDefinition.ts';
import { SortCriterion, toOrderParameter } from './sortCriterion.ts';

/** A sort order that is chosen at run time. */
export interface DynamicSort {
  readonly attribute: string;
  readonly direction?: string;
}

/** Servers with newer versions can omit links that the app doesn't use. */
const lastVersionWithAllLinks = 6;

/**
 * Finds the condition that a URL already has, as for some lists of values. Servers accept only one "q", so it's
 * combined with the query.
 */
const existingCondition = /(?<=[?&]q=)[^&]+/;

/** A request for records of a shape: either a page that is selected by queries, or an action with a payload. */
export class UrlDefinition {
  /** True to also request the conflict IDs of the records and their items. */
  includesConflictIds = false;

  constructor(
    readonly shapedType: ShapedTypeDefinition,
    /** Default: the type's own endpoint. */
    readonly endpoint?: string | undefined,
    readonly payload?: unknown,
    readonly queryNames: readonly string[] = [],
    /** If negative, the server returns its first page. */
    readonly offset = -1,
    readonly limit = -1,
    /** Name of one of the shape's sort orders. */
    readonly orderBy = '',
    readonly queryValues: QueryValues | undefined = undefined,
    public excludeChildren = false,
    public fwkVersion: number | undefined = undefined,
    readonly dynamicParams: readonly QueryParam[] = [],
    /** Overrides `orderBy`. */
    readonly dynamicSort: readonly DynamicSort[] = [],
  ) {}

  getPayload(): unknown {
    return this.payload;
  }

  setFwkVersion(version: number): void {
    this.fwkVersion = version;
  }

  /**
   * Returns the URL of the page. It also identifies the stored answer, so the same request must always result in the
   * same text.
   */
  getURI(): string {
    const parameters: string[] = [];
    const finder = this.#getFinder();
    if (finder) parameters.push(`finder=${finder}`);
    const query = encodeURIComponent(toRestQuery(this.#getQuerySet(), this.shapedType.typeDefinition.attributes));
    const endpoint = this.endpoint ?? this.shapedType.typeDefinition.getAction('get', false)?.endpoint ?? '';
    const address = query
      ? endpoint.replace(existingCondition, (condition) => `(${condition})%20and%20${query}`)
      : endpoint;
    if (query && address === endpoint) parameters.push(`q=${query}`);
    parameters.push(`fields=${this.#getFields()}`);
    const order = toOrderParameter(this.#getOrder(), this.shapedType.typeDefinition.attributes);
    if (order) parameters.push(order);
    if (this.offset >= 0) parameters.push(`offset=${this.offset}`);
    if (this.limit >= 0) parameters.push(`limit=${this.limit}`);
    if (this.fwkVersion !== undefined && this.fwkVersion > lastVersionWithAllLinks) parameters.push('links=self');
    return `${address}${address.includes('?') ? '&' : '?'}${parameters.join('&')}`;
  }

  /** Returns the sort order of the request, by attribute. */
  getSortCriteria(): readonly QueryParam[] {
    return this.#getOrder().map(
      ({ columnName, sortOrder }) =>
        new QueryParam({ attribute: columnName, direction: sortOrder === 'desc' ? 'descending' : 'ascending' }),
    );
  }

  #getQueries() {
    return findQueries(this.shapedType, this.queryNames);
  }

  #getQuerySet(): QuerySet {
    const sets = this.#getQueries().map((query) =>
      query.calculateQBEQuerySet(this.queryValues, this.shapedType, this.dynamicParams),
    );
    return new Map(sets.flatMap((set) => [...set]));
  }

  #getFinder(): string {
    const query = this.#getQueries().find(({ finder }) => finder !== undefined);
    if (!query) return '';
    const variables = [...query.calculateQueryMap(this.queryValues)].map(
      ([id, value]) => `${id}=${toFinderValue(value)}`,
    );
    return [query.finder, ...(variables.length > 0 ? [variables.join(',')] : [])].join(';');
  }

  #getFields(): string {
    const toText = (shape: ShapedTypeDefinition) => {
      const hasId = this.includesConflictIds && shape.typeDefinition.attributes.has(records.CONFLICT_ID);
      return [...new Set([...shape.getFieldList(), ...(hasId ? [records.CONFLICT_ID] : [])])].join(',');
    };
    const ownFields = toText(this.shapedType);
    if (this.excludeChildren) return ownFields;
    const children = [...this.shapedType.children].map(([name, shape]) => `${name}:${toText(shape)}`);
    return [ownFields, ...children].join(';');
  }

  #getOrder(): readonly SortCriterion[] {
    if (this.dynamicSort.length > 0) return this.dynamicSort.map(SortCriterion.from);
    return [this.shapedType.orderBy.get(this.orderBy) ?? []].flat();
  }
}
