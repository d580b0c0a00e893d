import { actions, state } from 'vkcore';
import type { RowSource } from '../../records/list/rowSource.ts';

/** Finds records of the request by a text, on the server and on the device. */
export function foundSource(key: string, request: actions.RouteDef, searchText: string): RowSource {
  const options = { searchText, resourceNames: [request.objectName] };
  return {
    read: ({ search }) => search[key],
    fetch: () => void state.store.dispatch(actions.searchObjects(key, request, options)),
  };
}

type ChoiceArguments = Parameters<typeof actions.fetchDcl> extends [string, ...infer Rest] ? Rest : never;

/** Loads the records that a field can be set to. They depend on the record that contains the field. */
export function choicesSource(key: string, ...choices: ChoiceArguments): RowSource {
  return {
    read: ({ list }) => list[key],
    fetch: () => void state.store.dispatch(actions.fetchDcl(key, ...choices)),
    fetchNext: () => void state.store.dispatch(actions.fetchNextDcl(key, ...choices)),
    searchText: choices[4],
  };
}
