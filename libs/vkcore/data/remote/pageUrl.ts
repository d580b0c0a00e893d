import { Constants } from '../../constants/index.ts';
import { QueryParam } from '../../model/queryParam.ts';
import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';
import { type DynamicSort, UrlDefinition } from '../../model/urlDefinition.ts';
import type { QueryValues } from '../../util/values.ts';

/** What tells one page of records from another. */
export type PageArguments = [
  shapedType: ShapedTypeDefinition,
  queryNames: readonly string[] | undefined,
  queryValues: QueryValues | undefined,
  orderBy: string | undefined,
  offset: number | undefined,
  limit: number | undefined,
  dynamicParams?: readonly QueryParam[] | undefined,
  sort?: readonly DynamicSort[] | undefined,
  /** The type's own when left out. */
  endpoint?: string | undefined,
  excludeChildren?: boolean,
];

/** The request for a page. Without an offset or a limit it is the first page of the usual size. */
export function createPageUrl(...page: PageArguments): UrlDefinition {
  const [shapedType, queryNames, queryValues, orderBy, offset, limit, dynamicParams, sort, endpoint, excludeChildren] =
    page;
  return new UrlDefinition(
    shapedType,
    endpoint,
    undefined,
    queryNames,
    offset ?? 0,
    limit ?? Constants.FETCH_LIMIT,
    orderBy,
    queryValues,
    excludeChildren,
    undefined,
    dynamicParams,
    sort,
  );
}

/**
 * Under which the device keeps a page. Always use this one: what was sent depends on the server's version, and on the
 * second when a query asks for what comes after now.
 */
export function getPageKey(...page: PageArguments): string {
  return createPageUrl(...settleDates(...page)).getURI();
}

/** The same request as it is all day long. */
export function settleDates(...page: PageArguments): PageArguments {
  const [shapedType, queryNames = [], queryValues, orderBy, offset, limit, dynamicParams, ...others] = page;
  const params = queryNames.flatMap((name) => shapedType.queries.get(name)?.params ?? []);
  const values = params.map(({ id, value }) => [id, settleNow(queryValues?.[id] ?? value)]);
  const settled = dynamicParams?.map(({ id, operator, conjunction, value }) => {
    const condition = { ...(operator && { operator }), ...(conjunction && { conjunction }) };
    return new QueryParam({ id, value: settleNow(value), ...condition });
  });
  return [shapedType, queryNames, Object.fromEntries(values), orderBy, offset, limit, settled, ...others];
}

/** Midnight instead of now. */
function settleNow(value: unknown): unknown {
  return typeof value === 'string' ? value.replaceAll('[$sysdatetime]', '[$sysdatetime+0D0H0M0S]') : value;
}
