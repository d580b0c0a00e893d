import { actions, type model, state } from 'vkcore';

export interface RowsEntry extends state.SliceEntry<model.CollectionOfRows> {
  /** The text that `data` was searched by. */
  readonly searchText?: string | undefined;
}

/** One question for records: how it is put, and where in the state its answers come. */
export interface RowSource {
  read(state: state.State): RowsEntry | undefined;
  fetch(): void;
  /** Without it, the first answer is the whole list, and all of it is drawn at once. */
  fetchNext?(): void;
  /** Answers for any other text are left out. */
  readonly searchText?: string | undefined;
  /** The device itself knows all of them, so an empty answer is the truth also offline. */
  readonly isOfDevice?: boolean;
}

/** The records of a type, or those that a saved search finds, page by page. */
export function listSource(key: string, request: actions.RouteDef): RowSource {
  return {
    read: ({ list }) => list[key],
    fetch: () => void state.store.dispatch(actions.fetch(key, request)),
    fetchNext: () => void state.store.dispatch(actions.fetchNext(key, request)),
    searchText: request.elastic?.searchText,
  };
}

/** The records of a type that the user opened last. */
export function recentsSource(key: string, objectName: string): RowSource {
  return {
    read: ({ search }) => search[key],
    fetch: () => void state.store.dispatch(actions.recentSearchObjects(key, { objectName })),
    isOfDevice: true,
  };
}
