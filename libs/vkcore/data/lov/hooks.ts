import { Hook } from '../../runtime/hook.ts';
import type { ListItems } from './listItems.ts';

/** Reads a field's list from the GraphQL service. Nothing where there is none. */
export const readGraphQLList = new Hook<
  ((resource: string, path: string, parentLov: string | undefined) => Promise<ListItems | undefined>) | undefined
>(undefined);
