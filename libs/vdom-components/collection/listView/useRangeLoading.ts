import { useCallback, useLayoutEffect, useRef } from 'preact/hooks';
import { useLatest } from '../../hooks/useLatest.ts';
import type { RowRange } from '../virtualized/range.ts';
import { findMissingRange, firstRows, type ListData, type RangeRequest } from './listData.ts';

type RequestedRange = RangeRequest & Pick<ListData, 'totalSize' | 'sizePrecision'>;

/** Requests the rows that a list has to render. Call the returned function with the range of these rows. */
export function useRangeLoading(
  data: ListData | undefined,
  onLoadRange: ((request: RangeRequest) => void) | undefined,
): (renderedRange: RowRange) => void {
  const renderedRange = useRef<RowRange>({ start: 0, end: 0 });
  const requested = useRef<RequestedRange | undefined>(undefined);
  const latest = useLatest({ data, onLoadRange });

  const load = useCallback(() => {
    const { data, onLoadRange } = latest.current;
    const request = data && findMissingRange(data, renderedRange.current);
    if (!data || !request) return;
    const { totalSize, sizePrecision } = data;
    const lastRequest = requested.current;
    const isSameRequest =
      lastRequest?.offset === request.offset &&
      lastRequest.count === request.count &&
      lastRequest.totalSize === totalSize &&
      lastRequest.sizePrecision === sizePrecision &&
      data.offset === request.offset;
    // `data` already answers this request, so the provider has fewer rows than it reported. Requesting the missing rows
    // again would never end.
    if (isSameRequest) return;
    requested.current = { ...request, totalSize, sizePrecision };
    onLoadRange?.(request);
  }, [latest]);

  const isEmpty = !data;
  useLayoutEffect(() => {
    if (!isEmpty) return;
    requested.current = undefined;
    latest.current.onLoadRange?.(firstRows);
  }, [isEmpty, latest]);
  // Some of the rendered rows may be missing in the new data.
  useLayoutEffect(load, [data, load]);

  return useCallback(
    (range: RowRange) => {
      renderedRange.current = range;
      load();
    },
    [load],
  );
}
