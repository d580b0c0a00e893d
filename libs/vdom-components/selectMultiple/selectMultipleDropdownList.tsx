import type { ComponentChildren, Ref } from 'preact';
import { useCallback, useEffect, useMemo, useState } from 'preact/hooks';
import type { ListData, ListItem } from '../collection/listView/listData.ts';
import { ListView, type ListViewHandle, type ListViewProps } from '../collection/listView/listView.tsx';
import { afterPaint } from '../utils/afterPaint.ts';
import { HighlightText } from '../visuals/highlightText.tsx';
import { type ItemText, textOf } from './itemContext.ts';

/**
 * The text to mark in the rows: what the user had typed when they came. Most answers to another letter come before the next
 * frame, so that drawing the old rows for it would be in vain. Where none comes, these are drawn for it after all.
 */
function useMarkedText(searchText: string | undefined, data: ListData | null): string | undefined {
  const [drawn, setDrawn] = useState({ searchText, data });
  const isDrawn = drawn.searchText === searchText && drawn.data === data;
  useEffect(
    () => (isDrawn ? undefined : afterPaint(() => setDrawn({ searchText, data }))),
    [isDrawn, searchText, data],
  );
  return data && data !== drawn.data ? searchText : drawn.searchText;
}

interface Props
  extends Pick<
    ListViewProps<unknown, unknown>,
    'id' | 'accessibleSummary' | 'currentKey' | 'onCurrentKeyChange' | 'onLoadRange' | 'onSelectionChange'
  > {
  readonly ref?: Ref<ListViewHandle> | undefined;
  readonly data?: ListData | null | undefined;
  readonly itemText?: ItemText | null | undefined;
  readonly searchText?: string | undefined;
  readonly selectedKeys?: ReadonlySet<unknown> | undefined;
  readonly noData?: ComponentChildren;
}

const none: ReadonlySet<unknown> = new Set();

/** The choices of a multi-select, with what the user typed marked in each. */
export function SelectMultipleDropdownList({
  data = null,
  itemText,
  searchText,
  selectedKeys = none,
  ...props
}: Props) {
  const selection = useMemo(() => ({ all: false, keys: selectedKeys }) as const, [selectedKeys]);
  const markedText = useMarkedText(searchText, data);
  const draw = useCallback(
    ({ data, metadata }: ListItem) => (
      <div class="kx-select-multiple-row">
        <HighlightText matchText={markedText}>{textOf({ key: metadata.key, data, metadata }, itemText)}</HighlightText>
      </div>
    ),
    [itemText, markedText],
  );
  return (
    <ListView {...props} data={data} gridlines="hidden" selectionMode="multiple" selectedKeys={selection}>
      {draw}
    </ListView>
  );
}
