import type { ComponentChildren, Ref } from 'preact';
import { useEffect, useImperativeHandle, useLayoutEffect, useRef, useState } from 'preact/hooks';
import { useId } from '../../hooks/useId.ts';
import { classNames } from '../../utils/classNames.ts';
import { mergeProps } from '../../utils/mergeProps.ts';
import { isKeyDefined, noKeys, type SelectedKeys } from '../keys.ts';
import type { SelectionRules } from '../selection.ts';
import { useCollectionFocusRing } from '../useCollectionFocusRing.ts';
import { useCurrentKey } from '../useCurrentKey.ts';
import { type ChangeNotice, useSelection } from '../useSelection.ts';
import { VirtualizedCollection, type VirtualizedHandle } from '../virtualized/virtualizedCollection.tsx';
import { countRows, indexOfKey, itemAt, type ListData, type ListItem, type RangeRequest } from './listData.ts';
import { ListRow } from './listRow.tsx';
import { useRangeLoading } from './useRangeLoading.ts';
import './listView.css';

/** How long rows may stay that will be exchanged, in milliseconds. Most answers come sooner, and nothing flickers. */
const patience = 150;

/** What a list shows: what it has, or for a moment what it had. After that, it says that it waits. */
function useDataOnShow<Data, Key>(data: ListData<Data, Key> | undefined) {
  const [isLate, setIsLate] = useState(false);
  const last = useRef(data);
  if (data) last.current = data;
  const isLoading = !data;
  useEffect(() => {
    if (!isLoading) return;
    const timer = setTimeout(() => {
      last.current = undefined;
      setIsLate(true);
    }, patience);
    return () => {
      clearTimeout(timer);
      setIsLate(false);
    };
  }, [isLoading]);
  return { shown: data ?? last.current, isLate: isLoading && isLate };
}

export interface ListViewHandle {
  focus(): void;
  scrollToStart(): void;
}

export interface ListViewProps<Data, Key> {
  readonly ref?: Ref<ListViewHandle> | undefined;
  readonly id?: string | undefined;
  /** Absent while the rows are on their way. */
  readonly data: ListData<Data, Key> | null | undefined;
  readonly selectionMode?: SelectionRules['mode'] | undefined;
  readonly selectedKeys?: SelectedKeys<Key> | undefined;
  readonly onSelectionChange?: ((notice: ChangeNotice<SelectedKeys<Key>>) => void) | undefined;
  /** The row on which keys act. */
  readonly currentKey?: Key | undefined;
  readonly onCurrentKeyChange?: ((notice: ChangeNotice<Key>) => void) | undefined;
  /** Is asked for rows that the list has to draw. They come with other `data`. */
  readonly onLoadRange?: ((request: RangeRequest) => void) | undefined;
  readonly gridlines?: 'visible' | 'hidden' | undefined;
  /** The name of the list for screen readers. */
  readonly accessibleSummary?: string | undefined;
  /** Stands in the place of the rows when there are none. */
  readonly noData?: ComponentChildren;
  /** Draws a row. A function that stays the same spares drawing all rows with each change. */
  readonly children: (item: ListItem<Data, Key>) => ComponentChildren;
}

const arrows = ['ArrowUp', 'ArrowDown'];
const leaps = ['Home', 'End', 'PageUp', 'PageDown'];
const placeholders = 4;

/** A list of any length, in which the user selects rows by presses and keys. */
export function ListView<Data, Key>({
  ref,
  data,
  selectionMode: mode = 'none',
  selectedKeys = noKeys,
  onSelectionChange,
  currentKey,
  onCurrentKeyChange,
  onLoadRange,
  gridlines = 'visible',
  accessibleSummary,
  noData,
  children,
  ...props
}: ListViewProps<Data, Key>) {
  const ownId = useId();
  const id = props.id ?? ownId;
  const list = useRef<HTMLDivElement>(null);
  const rows = useRef<VirtualizedHandle>(null);
  /** The row to which a key led, while it is on its way. */
  const leap = useRef<number | undefined>(undefined);
  const { shown, isLate } = useDataOnShow(data ?? undefined);
  const noteDrawn = useRangeLoading(data ?? undefined, onLoadRange);
  const currentIndex = shown && isKeyDefined(currentKey) ? indexOfKey(shown, currentKey) : -1;

  const keyAt = (index: number) => shown && itemAt(shown, index)?.metadata.key;
  const keyFromEvent = ({ target }: Event): Key | undefined => {
    if (target === list.current) {
      // After a look elsewhere in the list, a key first leads back to the row on which it acts.
      if (currentIndex < 0 || leap.current !== undefined) return undefined;
      if (rows.current?.isOnShow(currentIndex)) return currentKey;
      rows.current?.scrollToRow(currentIndex);
      return undefined;
    }
    const row = target instanceof Element && target.closest<HTMLElement>('[data-index]');
    return row ? keyAt(Number(row.dataset.index)) : undefined;
  };
  const findNeighbour = (key: Key, isUpwards: boolean) => {
    const index = shown ? indexOfKey(shown, key) : -1;
    return index < 0 ? undefined : keyAt(isUpwards ? index - 1 : index + 1);
  };

  const moveTo = (index: number) => {
    const key = keyAt(index);
    leap.current = isKeyDefined(key) ? undefined : index;
    if (isKeyDefined(key)) onCurrentKeyChange?.({ value: key });
    else rows.current?.scrollToRow(index);
  };
  const onKeyDown = (event: KeyboardEvent) => {
    const { key, shiftKey, ctrlKey, metaKey, altKey } = event;
    if (!shown || !onCurrentKeyChange || shiftKey || ctrlKey || metaKey || altKey) return;
    const last = shown.totalSize - 1;
    const from = leap.current ?? (currentIndex < 0 ? (rows.current?.getFirstOnShow() ?? 0) : currentIndex);
    const targets: Readonly<Record<string, number | undefined>> = {
      Home: 0,
      End: last,
      PageUp: rows.current?.getPageEnd(from, true),
      PageDown: rows.current?.getPageEnd(from, false),
    };
    const target = targets[key];
    if (target === undefined) {
      if (!arrows.includes(key)) return;
      leap.current = undefined;
      // The current row is too far away to be known. The keys go on from where the user looks.
      if (currentIndex < 0) moveTo(from);
      return;
    }
    event.preventDefault();
    moveTo(Math.min(Math.max(0, target), last));
  };
  // The row to which a key led has arrived.
  useEffect(() => {
    if (leap.current !== undefined && isKeyDefined(keyAt(leap.current))) moveTo(leap.current);
  }, [shown]);

  const { selectionProps } = useSelection<Key>({
    keyFromEvent,
    selectedKeys,
    mode,
    behavior: 'toggle',
    onChange: onSelectionChange,
    currentKey,
    findNeighbour,
    onCurrentKey: onCurrentKeyChange && ((value) => onCurrentKeyChange({ value })),
  });
  const { currentKeyProps } = useCurrentKey<Key>({
    keyFromEvent,
    findNeighbour,
    currentKey,
    onChange: onCurrentKeyChange,
  });
  const isInside = (target: EventTarget | null) => target instanceof Node && !!list.current?.contains(target);
  const [hasRing, focusRingProps] = useCollectionFocusRing(isInside, [...arrows, ...leaps]);
  const onFocus = () => {
    const first = keyAt(rows.current?.getFirstOnShow() ?? 0);
    if (currentIndex < 0 && isKeyDefined(first)) onCurrentKeyChange?.({ value: first });
  };

  useImperativeHandle(
    ref ?? null,
    () => ({
      focus: () => list.current?.focus({ preventScroll: true }),
      scrollToStart: () => rows.current?.scrollToStart(),
    }),
    [],
  );
  /** The current row that the list has scrolled to. After that, the user may look elsewhere. */
  const reached = useRef<Key | undefined>(undefined);
  useEffect(() => {
    if (currentIndex >= 0 && currentKey !== reached.current) rows.current?.scrollToRow(currentIndex);
    if (currentIndex >= 0 || !isKeyDefined(currentKey)) reached.current = currentKey;
  }, [currentIndex, currentKey]);
  // Rows that come or go above what the user reads leave that in its place. At the very top, new ones are seen.
  const before = useRef(data);
  useLayoutEffect(() => {
    const { current: old } = before;
    before.current = data;
    if (!old || !data) return;
    const first = rows.current?.getFirstOnShow() ?? 0;
    const key = first > 0 ? itemAt(old, first)?.metadata.key : undefined;
    const index = isKeyDefined(key) ? indexOfKey(data, key) : -1;
    if (index >= 0 && index !== first) rows.current?.replaceRow(first, index);
  }, [data]);

  const isEmpty = shown?.totalSize === 0 && shown.sizePrecision === 'exact';
  const count = shown ? countRows(shown) : isLate ? placeholders : 0;
  const size = shown?.sizePrecision === 'exact' ? shown.totalSize : -1;
  return (
    <>
      {isEmpty && noData}
      <div
        {...mergeProps(selectionProps, currentKeyProps, focusRingProps, { onFocus, onKeyDown })}
        ref={list}
        id={id}
        class={classNames(['kx-list', gridlines === 'hidden' && 'kx-list-gridless'])}
        role="listbox"
        tabIndex={0}
        hidden={isEmpty}
        aria-label={accessibleSummary}
        aria-multiselectable={mode === 'multiple'}
        aria-busy={!shown}
        aria-activedescendant={currentIndex < 0 ? undefined : `${id}-${currentIndex}`}
      >
        <VirtualizedCollection ref={rows} scroller={list} count={count} onRange={noteDrawn}>
          {(index) => (
            <ListRow
              key={index}
              id={`${id}-${index}`}
              index={index}
              size={size}
              item={shown && itemAt(shown, index)}
              mode={mode}
              selectedKeys={selectedKeys}
              onSelectionChange={onSelectionChange}
              isCurrent={index === currentIndex}
              hasRing={hasRing}
              draw={children}
            />
          )}
        </VirtualizedCollection>
      </div>
    </>
  );
}
