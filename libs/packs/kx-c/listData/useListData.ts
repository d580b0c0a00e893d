import type { DataProvider, FetchListParameters } from 'kxs/kxdataprovider';
import { getEnhancedDataProvider } from 'kxs/kxdataproviderfactory';
import { useLayoutEffect, useMemo, useReducer } from 'preact/hooks';
import { ListReader, type ListState, loading, type RowRange } from './listReader.ts';

interface ListDataOptions extends Pick<FetchListParameters, 'attributes' | 'sortCriteria' | 'filterCriterion'> {
  /** Nothing is fetched before the list asks for rows. */
  readonly isInitialFetchDeferred?: boolean | undefined;
}

type LoadRange = (range: RowRange) => Promise<void>;

const noRows: ListState = {
  status: 'success',
  data: { offset: 0, data: [], totalSize: 0, sizePrecision: 'exact' },
};
const loadNothing: LoadRange = async () => {};

/** Each answer replaces the one before. A list that goes on loading is not redrawn. */
const follow = (before: ListState, next: ListState): ListState =>
  before.status === 'loading' && next.status === 'loading' ? before : next;

/** Gives a list the rows that it asks for. Other options begin a new list, so they have to stay the same objects. */
export function useListData(
  data: DataProvider | null | undefined,
  { attributes, sortCriteria, filterCriterion, isInitialFetchDeferred = false }: ListDataOptions = {},
): readonly [ListState, LoadRange] {
  const [state, tell] = useReducer(follow, loading);
  const provider = useMemo(() => data && withCache(data), [data]);
  const reader = useMemo(
    () => provider && new ListReader(provider, { attributes, sortCriteria, filterCriterion }, tell),
    [provider, attributes, sortCriteria, filterCriterion],
  );

  useLayoutEffect(() => {
    if (!provider || !reader) return;
    const begin = () => {
      if (isInitialFetchDeferred) tell(loading);
      else void reader.start();
    };
    const refresh = () => {
      reader.stop();
      begin();
    };
    const readAgain = () => void reader.readAgain();
    provider.addEventListener('refresh', refresh);
    provider.addEventListener('mutate', readAgain);
    // The list itself may have been faster.
    if (!reader.hasStarted) begin();
    return () => {
      provider.removeEventListener('refresh', refresh);
      provider.removeEventListener('mutate', readAgain);
      reader.stop();
    };
  }, [provider, reader, isInitialFetchDeferred]);

  return reader ? [state, reader.loadRange] : [noRows, loadNothing];
}

/** Remembers the rows that were read, which the list then gets range by range. */
export const withCache = (data: DataProvider): DataProvider =>
  getEnhancedDataProvider(data, { fetchFirst: { caching: 'visitedByCurrentIterator' } });
