import { Hook } from '../../../runtime/hook.ts';
import { getPageKey, type PageArguments } from '../../remote/pageUrl.ts';

/** The text of the GraphQL request for a page, which also names its stored answer. */
export const getGraphQLRequestText = new Hook<(...page: PageArguments) => Promise<string>>(async (...page) =>
  getPageKey(...page),
);
