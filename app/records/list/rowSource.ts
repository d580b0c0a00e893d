import { actions, model, state } from 'vkcore';
import type { RelationProps } from '../../shell/navigationParameters.ts';
import { shapeLumafactData } from '../../templates/companyNews.ts';
import { isValues, itemsOf, type ShownRecord } from '../../templates/record.ts';
import { findRecommendations } from '../../templates/storeSlice.ts';
import { showPendingCopies } from '../../templates/values/pendingCopies.ts';

/** Page of a list: rows of records, or other items in the same format, such as company news. */
export interface RecordPage {
  readonly rows: readonly ShownRecord[];
  readonly hasMore?: boolean;
  readonly querySuccessful?: boolean;
  /** True if an empty page means that there are no records. False if the device may just not have them. */
  readonly isCachedAnswer?: boolean;
}

export interface RowsEntry extends state.SliceEntry<RecordPage> {
  /** Search text to which `data` belongs. */
  readonly searchText?: string | undefined;
}

/** A source of records: how to fetch them, and where in the state the answers appear. */
export interface RowSource {
  /** Must return the same object until the entry changes. */
  read(state: state.State): RowsEntry | undefined;
  /** If missing, the state already contains all records. */
  fetch?(): void;
  /** If missing, the first answer is the whole list. */
  fetchNext?(): void;
  /** Answers for any other search text are ignored. */
  readonly searchText?: string | undefined;
  /**
   * True if only the device has these records. An empty answer is then correct even offline. All records are drawn at
   * once, since there are only a few.
   */
  readonly isLocalOnly?: boolean;
}

/** Records of a type, or the results of a saved search or a report, page by page. */
export function listSource(key: string, request: actions.RouteDef): RowSource {
  return {
    read: ({ list }) => list[key],
    fetch: () => void state.store.dispatch(actions.fetch(key, request)),
    fetchNext: () => void state.store.dispatch(actions.fetchNext(key, request)),
    searchText: request.elastic?.searchText,
  };
}

/** Records of a type that the user has opened recently. */
export function recentsSource(key: string, objectName: string): RowSource {
  return {
    read: ({ search }) => search[key],
    fetch: () => void state.store.dispatch(actions.recentSearchObjects(key, { objectName })),
    isLocalOnly: true,
  };
}

/**
 * Records of a type that belong to the displayed record, page by page. `relatedKey` consists of `key`, "-" and the
 * type.
 */
export function relatedSource(key: string, relatedKey: string, request: actions.RouteDef): RowSource {
  return {
    read: ({ detail }) => detail[key]?.related?.[relatedKey],
    fetch: () => void state.store.dispatch(actions.fetchRelatedObjects(key, relatedKey, request)),
    fetchNext: () => void state.store.dispatch(actions.fetchNextRelated(key, relatedKey, request)),
  };
}

const stages: readonly (state.FetchStage | undefined)[] = [undefined, 'asked', 'device', 'failed', 'final'];

function joinEntries(first: RowsEntry | undefined, rest: RowsEntry | undefined): RowsEntry {
  const [firstPage, restPage] = [first?.data, rest?.data];
  const entry = {
    ...rest,
    id: (first?.id ?? 0) + (rest?.id ?? 0),
    stage: stages.find((stage) => [first?.stage, rest?.stage].includes(stage)),
    error: first?.error ?? rest?.error,
  };
  if (!(firstPage instanceof model.CollectionOfRows && restPage instanceof model.CollectionOfRows))
    return { ...entry, data: undefined };
  const others = firstPage.hasMore ? [] : restPage.rows.filter((row) => !firstPage.hasRow(row));
  const data = Object.assign(restPage.clone(), {
    rows: [...firstPage.rows, ...others],
    hasMore: firstPage.hasMore || restPage.hasMore,
    // The whole list has no order that users could choose.
    sort: undefined,
  });
  return { ...entry, data };
}

/** Lists all records of `first`, followed by those that only `rest` has. */
export function joinSources(first: RowSource, rest: RowSource): RowSource {
  let parts: readonly (RowsEntry | undefined)[] = [];
  let joined: RowsEntry | undefined;
  return {
    read(current) {
      const [one, other] = [first.read(current), rest.read(current)];
      if (!joined || one !== parts[0] || other !== parts[1]) joined = joinEntries(one, other);
      parts = [one, other];
      return joined;
    },
    fetch() {
      first.fetch?.();
      rest.fetch?.();
    },
    fetchNext() {
      const next = first.read(state.store.getState())?.data?.hasMore ? first : rest;
      next.fetchNext?.();
    },
  };
}

const toItem = (values: object): ShownRecord => ({ currentValues: { ...values } });

const pageOf = (rows: readonly ShownRecord[]): RecordPage => ({ rows, querySuccessful: true, isCachedAnswer: true });

/**
 * Returns a function that converts an entry of the store. As `RowSource.read` requires, the function returns the same
 * object until the entry changes.
 */
function readOnChange<Entry extends object>(toPage: (entry: Entry) => RowsEntry) {
  let last: { readonly entry: Entry; readonly page: RowsEntry } | undefined;
  return (entry: Entry | undefined): RowsEntry | undefined => {
    if (entry && last?.entry !== entry) last = { entry, page: toPage(entry) };
    return entry && last?.page;
  };
}

/** All news about a company, page by page. The store only contains the last page. */
export function companyNewsSource(key: string, companyId: string): RowSource {
  let previousRows: readonly ShownRecord[] = [];
  let offset = 0;
  let nextOffset = 0;
  const read = readOnChange<state.SliceEntry<unknown>>(({ data, ...entry }) => {
    const answer = isValues(data) ? data : {};
    // Without entries, the device may never have seen news about this company.
    const isCachedAnswer = Array.isArray(answer.entries);
    const entries = Array.isArray(answer.entries) ? answer.entries.length : 0;
    nextOffset = offset + entries;
    const rows = withoutRepeats([...previousRows, ...shapeLumafactData(answer).map(toItem)]);
    const hasMore = entries > 0 && nextOffset < Number(answer.total_count);
    return { ...entry, data: data === undefined ? data : { ...pageOf(rows), isCachedAnswer, hasMore } };
  });
  const fetch = () => {
    const lumafactQuery = { companyId, offset };
    void state.store.dispatch(actions.fetchLumafact(key, { lumafactQuery }));
  };
  return {
    read: ({ lumafact }) => read(lumafact[key]),
    fetch() {
      previousRows = [];
      offset = 0;
      fetch();
    },
    fetchNext() {
      previousRows = read(state.store.getState().lumafact[key])?.data?.rows ?? [];
      offset = nextOffset;
      fetch();
    },
  };
}

/** Removes duplicates. Several companies may have the same news, and pages may shift between two requests. */
export const withoutRepeats = (news: readonly ShownRecord[]): readonly ShownRecord[] =>
  [...new Map(news.toReversed().map((each) => [each.currentValues?.signalId, each])).values()].toReversed();

/** Records that the store already has for a list, including later changes to them. */
export function shownSource(key: string): RowSource {
  const read = readOnChange<RowsEntry>((entry) => ({ stage: 'final', ...entry, isFromServer: true }));
  return { read: ({ list }) => read(list[key]) };
}

/** Suggestions of the company's services for a record. */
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

/** Records that the screen itself has. They are read again each time the list is refreshed. */
export function memorySource(records: () => readonly ShownRecord[]): RowSource {
  let entry: RowsEntry | undefined;
  return {
    read: () => entry,
    fetch: () => {
      entry = { stage: 'final', data: pageOf(records()) };
    },
  };
}

/** Items of a child collection. They are read from the record again each time the list is refreshed. */
export const childSource = (findRow: () => model.Row, childName: string, relation: RelationProps = {}): RowSource =>
  memorySource(() => showPendingCopies(itemsOf(findRow().currentValues, childName), relation).map(toItem));
