import type { ComponentChildren, Ref } from 'preact';
import { useCallback, useEffect, useMemo, useState } from 'preact/hooks';
import type { ListData, ListItem } from '../collection/listView/listData.ts';
import { ListView, type ListViewHandle, type ListViewProps } from '../collection/listView/listView.tsx';
import { afterPaint } from '../utils/afterPaint.ts';
import { HighlightText } from '../visuals/highlightText.tsx';
import { type ItemText, textOf } from './itemContext.ts';

/**
 * Returns the text to highlight in the rows, which is the search text for which they were loaded. Most responses to a
 * keystroke arrive before the next frame, so rendering the old rows for the new text would be wasted. If there is no
 * response by then, they are rendered after all.
 */
function useMarkedText(searchText: string | undefined, data: ListData | null): string | undefined {
  const [rendered, setRendered] = useState({ searchText, data });
  const isRendered = rendered.searchText === searchText && rendered.data === data;
  useEffect(
    () => (isRendered ? undefined : afterPaint(() => setRendered({ searchText, data }))),
    [isRendered, searchText, data],
  );
  return data && data !== rendered.data ? searchText : rendered.searchText;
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

/** The rows of a multi-select, in which the search text is highlighted. */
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
      <HighlightText matchText={markedText}>{textOf({ key: metadata.key, data, metadata }, itemText)}</HighlightText>
    ),
    [itemText, markedText],
  );
  return (
    <ListView {...props} data={data} gridlines="hidden" selectionMode="multiple" selectedKeys={selection}>
      {draw}
    </ListView>
  );
}
