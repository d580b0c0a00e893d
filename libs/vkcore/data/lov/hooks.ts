import { Hook } from '../../runtime/hook.ts';
import type { ListItems } from './listItems.ts';

/**
 * Reads a field's list from the GraphQL service, if the list doesn't depend on another field. Undefined if there is no
 * such service.
 */
export const readGraphQLList = new Hook<
  ((resource: string, path: string) => Promise<ListItems | undefined>) | undefined
>(undefined);
