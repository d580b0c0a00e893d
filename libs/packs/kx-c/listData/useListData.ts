import type { DataProvider, FetchListParameters } from 'kxs/kxdataprovider';
import { getEnhancedDataProvider } from 'kxs/kxdataproviderfactory';
import { useLayoutEffect, useMemo, useReducer } from 'preact/hooks';
import { ListReader, type ListState, loading, type RowRange } from './listReader.ts';

interface ListDataOptions extends Pick<FetchListParameters, 'attributes' | 'sortCriteria' | 'filterCriterion'> {
  /** Whether to delay the first fetch until the list requests rows. */
  readonly isInitialFetchDeferred?: boolean | undefined;
}

type LoadRange = (range: RowRange) => Promise<void>;

const noRows: ListState = {
  status: 'success',
  data: { offset: 0, data: [], totalSize: 0, sizePrecision: 'exact' },
};
const loadNothing: LoadRange = async () => {};

/** Returns the previous state if the list is still loading, so that it isn't rendered again. */
const nextListState = (before: ListState, next: ListState): ListState =>
  before.status === 'loading' && next.status === 'loading' ? before : next;

/**
 * Provides a list with the rows that it requests. The options must stay the same objects, since each new object starts
 * a new list.
 */
export function useListData(
  data: DataProvider | null | undefined,
  { attributes, sortCriteria, filterCriterion, isInitialFetchDeferred = false }: ListDataOptions = {},
): readonly [ListState, LoadRange] {
  const [state, dispatch] = useReducer(nextListState, loading);
  const provider = useMemo(() => data && withCache(data), [data]);
  const reader = useMemo(
    () => provider && new ListReader(provider, { attributes, sortCriteria, filterCriterion }, dispatch),
    [provider, attributes, sortCriteria, filterCriterion],
  );

  useLayoutEffect(() => {
    if (!provider || !reader) return;
    const begin = () => {
      if (isInitialFetchDeferred) dispatch(loading);
      else void reader.start();
    };
    const refresh = () => {
      reader.stop();
      begin();
    };
    const readAgain = () => void reader.reload();
    provider.addEventListener('refresh', refresh);
    provider.addEventListener('mutate', readAgain);
    // The list may have requested rows already.
    if (!reader.hasStarted) begin();
    return () => {
      provider.removeEventListener('refresh', refresh);
      provider.removeEventListener('mutate', readAgain);
      reader.stop();
    };
  }, [provider, reader, isInitialFetchDeferred]);

  return reader ? [state, reader.loadRange] : [noRows, loadNothing];
}

/** Adds a cache for the rows that were read, from which the list gets one range after another. */
export const withCache = (data: DataProvider): DataProvider =>
  getEnhancedDataProvider(data, { fetchFirst: { caching: 'visitedByCurrentIterator' } });
