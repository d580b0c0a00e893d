import type { ShapedPage } from '../../../model/recordPage.ts';
import { Hook } from '../../../runtime/hook.ts';
import { getPageKey, settleDates } from '../../remote/pageUrl.ts';

/** The text of the GraphQL request for a page. */
export const getGraphQLRequestText = new Hook<(page: ShapedPage) => Promise<string>>(async (page) => getPageKey(page));

/** The text under which the answer to that request is kept: unlike what was sent, it does not change by the second. */
export const getGraphQLPageKey = (page: ShapedPage): Promise<string> =>
  getGraphQLRequestText.current(settleDates(page));
