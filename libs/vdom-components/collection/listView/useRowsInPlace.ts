/*
 * After a data change, looks up the visible rows of the previous data in the new data by key, and
 * turns their index changes into a single scroll move.
 */
import type { RefObject } from 'preact';
import { useLayoutEffect, useRef } from 'preact/hooks';
import { findCommonDistance } from '../../utils/commonDistance.ts';
import { isKeyDefined } from '../keys.ts';
import type { VirtualizedHandle } from '../virtualized/virtualizedCollection.tsx';
import { indexOfKey, itemAt, type ListData } from './listData.ts';

/**
 * Keeps most of the visible rows in place when rows above them are added or removed. At the very top, new rows become
 * visible.
 */
export function useRowsInPlace<Data, Key>(
  data: ListData<Data, Key> | undefined,
  rows: RefObject<VirtualizedHandle | null>,
): void {
  const previousData = useRef(data);
  useLayoutEffect(() => {
    const { current: oldData } = previousData;
    // Updated before the early returns, so that the next change is compared with this data even if
    // nothing moves now.
    previousData.current = data;
    if (!oldData || !data) return;
    const first = rows.current?.getFirstVisible() ?? 0;
    if (first === 0) return;
    const moves: number[] = [];
    for (let index = first; rows.current?.isVisible(index) && index < oldData.totalSize; index++) {
      const key = itemAt(oldData, index)?.metadata.key;
      const newIndex = isKeyDefined(key) ? indexOfKey(data, key) : -1;
      // A row that moved from index 5 to 7 adds 2, and a row that is gone adds nothing.
      if (newIndex >= 0) moves.push(newIndex - index);
    }
    const move = findCommonDistance(moves);
    if (move !== 0) rows.current?.replaceRow(first, first + move);
  }, [data]);
}
