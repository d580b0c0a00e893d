import type { ShapedPage } from '../../../model/recordPage.ts';
import { Hook } from '../../../runtime/hook.ts';
import { fixCurrentTime, getPageKey } from '../../remote/pageUrl.ts';

/** Returns the text of the GraphQL request for a page. */
export const getGraphQLRequestText = new Hook<(page: ShapedPage) => Promise<string>>(async (page) => getPageKey(page));

/**
 * Returns the text under which the request's answer is stored. Unlike the sent text, it doesn't change every second.
 */
export const getGraphQLPageKey = (page: ShapedPage): Promise<string> =>
  getGraphQLRequestText.current(fixCurrentTime(page));
