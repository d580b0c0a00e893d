import { Hook } from '../../runtime/hook.ts';
import type { ListItems } from './listItems.ts';

/** Reads the list of a field that depends on no other from the GraphQL service. Undefined where there is none. */
export const readGraphQLList = new Hook<
  ((resource: string, path: string) => Promise<ListItems | undefined>) | undefined
>(undefined);
