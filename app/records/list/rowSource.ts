import { actions, type model, state } from 'vkcore';
import { shapeLumafactData } from '../../templates/companyNews.ts';
import { isValues, itemsOf, type ShownRecord } from '../../templates/record.ts';
import { findRecommendations } from '../../templates/storeSlice.ts';

/** Rows, as a `CollectionOfRows` has them, or items that are no rows of their own. */
export interface RecordPage {
  readonly rows: readonly ShownRecord[];
  readonly hasMore?: boolean;
  readonly querySuccessful?: boolean;
  /** Somebody who knows them all has answered, so that none means none. */
  readonly isKeptAnswer?: boolean;
}

export interface RowsEntry extends state.SliceEntry<RecordPage> {
  /** The text that `data` was searched by. */
  readonly searchText?: string | undefined;
}

/** One question for records: how it is put, and where in the state its answers come. */
export interface RowSource {
  /** The very same entry until it has changed. */
  read(state: state.State): RowsEntry | undefined;
  /** Without it, what the state has is all. */
  fetch?(): void;
  /** Without it, the first answer is the whole list. */
  fetchNext?(): void;
  /** Answers for any other text are left out. */
  readonly searchText?: string | undefined;
  /** The device itself knows all of them, so an empty answer is the truth also offline. They are few, and drawn at once. */
  readonly isOfDevice?: boolean;
}

/** The records of a type, or those that a saved search or a report finds, page by page. */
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

/** The records of a type that belong to the shown one, page by page. `relatedKey` is that one's key, "-" and the type. */
export function relatedSource(key: string, relatedKey: string, request: actions.RouteDef): RowSource {
  return {
    read: ({ detail }) => detail[key]?.related?.[relatedKey],
    fetch: () => void state.store.dispatch(actions.fetchRelatedObjects(key, relatedKey, request)),
    fetchNext: () => void state.store.dispatch(actions.fetchNextRelated(key, relatedKey, request)),
  };
}

const toItem = (values: object): ShownRecord => ({ currentValues: { ...values } });

const pageOf = (rows: readonly ShownRecord[]): RecordPage => ({ rows, querySuccessful: true, isKeptAnswer: true });

/** Repeats its last result while it is asked about the same entry, so that only changes count as such. */
function readOnChange<Entry extends object>(toPage: (entry: Entry) => RowsEntry) {
  let last: { readonly entry: Entry; readonly page: RowsEntry } | undefined;
  return (entry: Entry | undefined): RowsEntry | undefined => {
    if (entry && last?.entry !== entry) last = { entry, page: toPage(entry) };
    return entry && last?.page;
  };
}

/** All news of one company, page by page. The store has the last page alone. */
export function companyNewsSource(key: string, companyId: string): RowSource {
  let before: readonly ShownRecord[] = [];
  let offset = 0;
  let nextOffset = 0;
  const read = readOnChange<state.SliceEntry<unknown>>(({ data, ...entry }) => {
    const answer = isValues(data) ? data : {};
    // The device may never have seen news of this company.
    const isKeptAnswer = Array.isArray(answer.entries);
    const entries = Array.isArray(answer.entries) ? answer.entries.length : 0;
    nextOffset = offset + entries;
    const rows = withoutRepeats([...before, ...shapeLumafactData(answer).map(toItem)]);
    const hasMore = entries > 0 && nextOffset < Number(answer.total_count);
    return { ...entry, data: data === undefined ? data : { ...pageOf(rows), isKeptAnswer, hasMore } };
  });
  const fetch = () => {
    const lumafactQuery = { companyId, offset };
    void state.store.dispatch(actions.fetchLumafact(key, { lumafactQuery }));
  };
  return {
    read: ({ lumafact }) => read(lumafact[key]),
    fetch() {
      before = [];
      offset = 0;
      fetch();
    },
    fetchNext() {
      before = read(state.store.getState().lumafact[key])?.data?.rows ?? [];
      offset = nextOffset;
      fetch();
    },
  };
}

/** Several companies, or pages that have moved on meanwhile, may bring the same news. */
export const withoutRepeats = (news: readonly ShownRecord[]): readonly ShownRecord[] =>
  [...new Map(news.toReversed().map((each) => [each.currentValues?.signalId, each])).values()].toReversed();

/** What the store has of a list already, with the changes that are made to it. */
export function shownSource(key: string): RowSource {
  const read = readOnChange<RowsEntry>((entry) => ({ stage: 'final', ...entry, isFromServer: true }));
  return { read: ({ list }) => read(list[key]) };
}

/** What the company's services suggest to do about a record. */
export const suggestionSource = (key: string, row: model.Row): RowSource => ({
  read: ({ detail }) => detail[key]?.suggestions,
  fetch: () => void state.store.dispatch(actions.fetchSuggestions(key, { objectName: 'salesSuggestions', row })),
});

export function recommendationSource(
  key: string,
  recommendationQuery: Parameters<typeof actions.fetchRecommendation>[1]['recommendationQuery'],
): RowSource {
  const read = readOnChange<state.SliceEntry<unknown>>(({ data, ...entry }) => ({
    ...entry,
    data: data === undefined ? data : pageOf((findRecommendations(data) ?? []).map(toItem)),
  }));
  return {
    read: ({ detail }) => read(detail[key]?.recommendations),
    fetch: () => void state.store.dispatch(actions.fetchRecommendation(key, { recommendationQuery })),
  };
}

/** Records that the screen has, as they are each time that the list is read. */
export function heldSource(records: () => readonly ShownRecord[]): RowSource {
  let entry: RowsEntry | undefined;
  return {
    read: () => entry,
    fetch: () => {
      entry = { stage: 'final', data: pageOf(records()) };
    },
  };
}

/** The items of a child collection, in the record as it is each time that the list is read. */
export const childSource = (findRow: () => model.Row, childName: string): RowSource =>
  heldSource(() => itemsOf(findRow().currentValues, childName).map(toItem));
