import { actions, state } from 'vkcore';
import type { RowSource } from '../../records/list/rowSource.ts';

/** What the server and the device find by a text among the records of the request. */
export function foundSource(key: string, request: actions.RouteDef, searchText: string): RowSource {
  const options = { searchText, resourceNames: [request.objectName] };
  return {
    read: ({ search }) => search[key],
    fetch: () => void state.store.dispatch(actions.searchObjects(key, request, options)),
  };
}

type ChoiceArguments = Parameters<typeof actions.fetchDcl> extends [string, ...infer Rest] ? Rest : never;

/** The records that a field can be set to, which depend on the record that it belongs to. */
export function choicesSource(key: string, ...choices: ChoiceArguments): RowSource {
  return {
    read: ({ list }) => list[key],
    fetch: () => void state.store.dispatch(actions.fetchDcl(key, ...choices)),
    fetchNext: () => void state.store.dispatch(actions.fetchNextDcl(key, ...choices)),
    searchText: choices[4],
  };
}
