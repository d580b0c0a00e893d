import { isPlainRecord } from '../kernel/plainRecord.ts';
import { _getQueryString } from './conditions.ts';
import type { Attributes } from './persistence.ts';
import { _getSortDirStr, getSortNames, type SortDirection } from './sorting.ts';

/** Selects the records to fetch. */
export interface PageOptions {
  readonly startIndex?: number | undefined;
  readonly fetchSize?: number | undefined;
  readonly startID?: unknown;
  readonly since?: unknown;
  readonly until?: unknown;
  readonly query?: Attributes | readonly Attributes[] | undefined;
  /** Fetches everything instead of a page. */
  readonly all?: boolean | undefined;
}

export interface Paging {
  readonly fetchSize: number;
  readonly totalResults: number | undefined;
  readonly comparator: unknown;
  readonly sortDirection: SortDirection;
}

/** Returns a URL such as "items?limit=25&offset=50&totalResults=true". */
export function getPageUrl(base: string, options: PageOptions, paging: Paging): string {
  const query: string[] = [];
  const add = (name: string, value: unknown) => query.push(`${name}=${encodeURIComponent(String(value))}`);
  const { all, startIndex, startID, since, until } = options;
  const size = options.fetchSize ?? paging.fetchSize;
  add('limit', all ? paging.totalResults || size : size);
  if (!all) {
    if (startIndex !== undefined) add('offset', startIndex);
    if (startID) add('fromID', startID);
    if (since) add('since', since);
    if (until) add('until', until);
  }
  const condition = _getQueryString(options.query);
  if (condition) query.push(`q=${condition}`);
  const names = getSortNames(paging.comparator).map(encodeURIComponent);
  const direction = _getSortDirStr(paging.sortDirection);
  if (names.length > 0) query.push(`orderBy=${names.map((name) => `${name}:${direction}`).join(',')}`);
  query.push('totalResults=true');
  return `${base}${base.includes('?') ? '&' : '?'}${query.join('&')}`;
}

/** Paging values in a response. */
export interface PageInfo {
  readonly limit?: number | undefined;
  readonly offset?: number | undefined;
  readonly count?: number | undefined;
  readonly totalResults?: number | undefined;
  readonly hasMore?: boolean | undefined;
}

const toNumber = (value: unknown): number | undefined => {
  const number = typeof value === 'string' && value.trim() ? Number(value) : value;
  return typeof number === 'number' && Number.isInteger(number) ? number : undefined;
};

/** Reads each value from the first source that contains it. */
export function readPageInfo(...sources: readonly unknown[]): PageInfo {
  const read = (name: string) =>
    sources.map((source) => (isPlainRecord(source) ? source[name] : undefined)).find((value) => value !== undefined);
  const hasMore = read('hasMore');
  return {
    limit: toNumber(read('limit')),
    offset: toNumber(read('offset')),
    count: toNumber(read('count')),
    totalResults: toNumber(read('totalResults')),
    hasMore: hasMore === undefined ? undefined : hasMore === true || hasMore === 'true',
  };
}
