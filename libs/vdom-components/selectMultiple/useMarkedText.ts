import { useEffect, useState } from 'preact/hooks';
import type { ListData } from '../collection/listView/listData.ts';
import { afterPaint } from '../utils/afterPaint.ts';

/**
 * The text to mark in the rows: what the user had typed when they came. Most answers to another letter come before the next
 * frame, so that drawing the old rows for it would be in vain. Where none comes, these are drawn for it after all.
 */
export function useMarkedText(searchText: string | undefined, data: ListData | null): string | undefined {
  const [drawn, setDrawn] = useState({ searchText, data });
  const isDrawn = drawn.searchText === searchText && drawn.data === data;
  useEffect(
    () => (isDrawn ? undefined : afterPaint(() => setDrawn({ searchText, data }))),
    [isDrawn, searchText, data],
  );
  return data && data !== drawn.data ? searchText : drawn.searchText;
}
