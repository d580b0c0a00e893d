import { actions, type model, state } from 'vkcore';
import type { State, StorePath } from '../shell/storePaths.ts';
import type { FetchEntry } from './fetchProgress.ts';

export interface RowsEntry extends FetchEntry<model.CollectionOfRows> {
  /** The text that `data` was searched by. */
  readonly searchText?: string | undefined;
}

/** One question for records: how it is put, and where in the store its answers come. */
export interface RowSource {
  readonly path: StorePath;
  read(state: State): RowsEntry | undefined;
  fetch(): void;
  /** Without it, the first answer is the whole list, and all of it is drawn at once. */
  fetchNext?(): void;
  /** Answers for any other text are left out. */
  readonly searchText?: string | undefined;
  /** Its one answer is the last, whether there is a server or not. */
  readonly answersOnce?: boolean;
}

/** The records of a type, or those that a saved search finds, page by page. */
export function listSource(key: string, request: actions.RouteDef): RowSource {
  return {
    path: ['list', key],
    read: ({ list }) => list[key],
    fetch: () => void state.store.dispatch(actions.fetch(key, request)),
    fetchNext: () => void state.store.dispatch(actions.fetchNext(key, request)),
    searchText: request.elastic?.searchText,
  };
}

/** The records of a type that the user opened last. */
export function recentsSource(key: string, objectName: string): RowSource {
  return {
    path: ['search', key],
    read: ({ search }) => search[key],
    fetch: () => void state.store.dispatch(actions.recentSearchObjects(key, { objectName })),
    answersOnce: true,
  };
}
