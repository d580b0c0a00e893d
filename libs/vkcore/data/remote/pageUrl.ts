import { Constants } from '../../constants/index.ts';
import { QueryParam } from '../../model/queryParam.ts';
import type { ShapedPage } from '../../model/recordPage.ts';
import { UrlDefinition } from '../../model/urlDefinition.ts';

/** The request for a page. Without an offset or a limit it is the first page of the usual size. */
export function createPageUrl(page: ShapedPage): UrlDefinition {
  const { shape, endpoint, queryNames, orderBy, queryValues, excludesChildren, dynamicParams, sort } = page;
  const { offset = 0, limit = Constants.FETCH_LIMIT } = page;
  const conditions = [excludesChildren, undefined, dynamicParams, sort] as const;
  return new UrlDefinition(shape, endpoint, undefined, queryNames, offset, limit, orderBy, queryValues, ...conditions);
}

/**
 * Under which the device keeps a page. Always use this one: what was sent depends on the server's version, and on the
 * second when a query asks for what comes after now.
 */
export function getPageKey(page: ShapedPage): string {
  return createPageUrl(settleDates(page)).getURI();
}

/** The same request as it is all day long. */
export function settleDates(page: ShapedPage): ShapedPage {
  const { shape, queryNames = [], queryValues } = page;
  const params = queryNames.flatMap((name) => shape.queries.get(name)?.params ?? []);
  const values = params.map(({ id, value }) => [id, settleNow(queryValues?.[id] ?? value)]);
  const dynamicParams = page.dynamicParams?.map(({ id, operator, conjunction, value }) => {
    const condition = { ...(operator && { operator }), ...(conjunction && { conjunction }) };
    return new QueryParam({ id, value: settleNow(value), ...condition });
  });
  return { ...page, queryValues: Object.fromEntries(values), dynamicParams };
}

/** Midnight instead of now. */
function settleNow(value: unknown): unknown {
  return typeof value === 'string' ? value.replaceAll('[$sysdatetime]', '[$sysdatetime+0D0H0M0S]') : value;
}
