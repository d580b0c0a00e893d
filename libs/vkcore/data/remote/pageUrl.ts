import { Constants } from '../../constants/index.ts';
import type { ChildSortCriterion } from '../../model/childSort.ts';
import { QueryParam } from '../../model/queryParam.ts';
import type { ShapedPage } from '../../model/recordPage.ts';
import { UrlDefinition } from '../../model/urlDefinition.ts';

/** Creates the request for a page. By default, that's the first page with the default size. */
export function createPageUrl(page: ShapedPage): UrlDefinition {
  const { shape, endpoint, queryNames, orderBy, queryValues, excludesChildren, dynamicParams, sort } = page;
  const { offset = 0, limit = Constants.FETCH_LIMIT } = page;
  const conditions = [excludesChildren, undefined, dynamicParams, sort] as const;
  return new UrlDefinition(shape, endpoint, undefined, queryNames, offset, limit, orderBy, queryValues, ...conditions);
}

/** Returns the order in which the server sorts a page. */
export const getSortOrder = (page: ShapedPage): readonly ChildSortCriterion[] =>
  createPageUrl(page)
    .getSortCriteria()
    .flatMap(({ attribute, direction = '' }) => (attribute ? { attribute, direction } : []));

/**
 * Returns the key under which the device stores a page. Don't use the sent URL as a key: it depends on the server's
 * version, and changes every second if a query uses the current time.
 */
export const getPageKey = (page: ShapedPage): string => createPageUrl(fixCurrentTime(page)).getURI();

/** Replaces the current time in a request, so that the request stays the same all day. */
export function fixCurrentTime(page: ShapedPage): ShapedPage {
  const { shape, queryNames = [], queryValues } = page;
  const params = queryNames.flatMap((name) => shape.queries.get(name)?.params ?? []);
  const values = params.map(({ id, value }) => [id, replaceCurrentTime(queryValues?.[id] ?? value)]);
  const dynamicParams = page.dynamicParams?.map(({ id, operator, conjunction, value }) => {
    const condition = { ...(operator && { operator }), ...(conjunction && { conjunction }) };
    return new QueryParam({ id, value: replaceCurrentTime(value), ...condition });
  });
  return { ...page, queryValues: Object.fromEntries(values), dynamicParams };
}

/** Replaces the current time with midnight. */
function replaceCurrentTime(value: unknown): unknown {
  return typeof value === 'string' ? value.replaceAll('[$sysdatetime]', '[$sysdatetime+0D0H0M0S]') : value;
}
