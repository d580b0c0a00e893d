import type { QueryValues } from '../util/values.ts';
import type { QueryParam } from './queryParam.ts';
import type { ShapedTypeDefinition } from './shapedTypeDefinition.ts';
import type { DynamicSort } from './urlDefinition.ts';

/**
 * Selects records of a type, with their order and range. The whole core uses this form. Public methods with positional
 * parameters convert them to it.
 */
export interface RecordPage {
  readonly queryNames?: readonly string[] | undefined;
  readonly queryValues?: QueryValues | undefined;
  /** Name of one of the shape's sort orders. */
  readonly orderBy?: string | undefined;
  readonly offset?: number | undefined;
  readonly limit?: number | undefined;
  /** Conditions that are chosen at run time. They override those of the queries. */
  readonly dynamicParams?: readonly QueryParam[] | undefined;
  /** Overrides `orderBy`. */
  readonly sort?: readonly DynamicSort[] | undefined;
}

/** A page, as requested from the type's own service. */
export interface ShapedPage extends RecordPage {
  readonly shape: ShapedTypeDefinition;
  /** Default: the type's own endpoint. */
  readonly endpoint?: string | undefined;
  readonly excludesChildren?: boolean | undefined;
}

/** A page and the way to read it, as the arguments of public methods. */
export type PageArguments = [
  shape: ShapedTypeDefinition,
  queryNames: readonly string[] | undefined,
  queryValues: QueryValues | undefined,
  orderBy: string | undefined,
  offset: number | undefined,
  limit: number | undefined,
  countsAccess?: boolean | undefined,
  dynamicParams?: readonly QueryParam[] | undefined,
  sort?: readonly DynamicSort[] | undefined,
  isNextPage?: boolean | undefined,
];

/** Converts the arguments of public methods. */
export function toPageRequest(...args: PageArguments) {
  const [shape, queryNames, queryValues, orderBy, offset, limit, countsAccess, dynamicParams, sort, isNextPage] = args;
  const page: ShapedPage = { shape, queryNames, queryValues, orderBy, offset, limit, dynamicParams, sort };
  return { page, options: { countsAccess, isNextPage } };
}
