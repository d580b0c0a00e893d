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

/**
 * How long old rows stay visible while new ones are loading, in milliseconds. Most responses arrive sooner, so nothing
 * flickers.
 */
const oldRowsDuration = 150;

/**
 * Returns the data to show. While new data is loading, the old data is returned for a moment. After that, `isLate` is
 * true.
 */
function useShownData<Data, Key>(data: ListData<Data, Key> | undefined) {
  const [isLate, setIsLate] = useState(false);
  const last = useRef(data);
  if (data) last.current = data;
  const isLoading = !data;
  useEffect(() => {
    if (!isLoading) return;
    const timer = setTimeout(() => {
      last.current = undefined;
      setIsLate(true);
    }, oldRowsDuration);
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
  /** Absent while rows are loading. */
  readonly data: ListData<Data, Key> | null | undefined;
  readonly selectionMode?: SelectionRules['mode'] | undefined;
  readonly selectedKeys?: SelectedKeys<Key> | undefined;
  readonly onSelectionChange?: ((notice: ChangeNotice<SelectedKeys<Key>>) => void) | undefined;
  /** Key of the current row, to which keyboard commands apply. */
  readonly currentKey?: Key | undefined;
  readonly onCurrentKeyChange?: ((notice: ChangeNotice<Key>) => void) | undefined;
  /** Called when the list needs other rows. They arrive as new `data`. */
  readonly onLoadRange?: ((request: RangeRequest) => void) | undefined;
  readonly gridlines?: 'visible' | 'hidden' | undefined;
  /** Name of the list for screen readers. */
  readonly accessibleSummary?: string | undefined;
  /** Shown instead of the rows if there are none. */
  readonly noData?: ComponentChildren;
  /** Renders a row. Pass the same function each time, or every change renders all rows again. */
  readonly children: (item: ListItem<Data, Key>) => ComponentChildren;
}

const arrows = ['ArrowUp', 'ArrowDown'];
const leaps = ['Home', 'End', 'PageUp', 'PageDown'];
const placeholders = 4;

/** A list of any length in which the user selects rows by clicks and keys. */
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
  /** Position of the row that the user has moved to with a key, while that row is loading. */
  const leap = useRef<number | undefined>(undefined);
  const { shown, isLate } = useShownData(data ?? undefined);
  const noteDrawn = useRangeLoading(data ?? undefined, onLoadRange);
  const currentIndex = shown && isKeyDefined(currentKey) ? indexOfKey(shown, currentKey) : -1;

  const keyAt = (index: number) => shown && itemAt(shown, index)?.metadata.key;
  const keyFromEvent = ({ target }: Event): Key | undefined => {
    if (target === list.current) {
      // If the user has scrolled the current row out of view, the first key press only scrolls back to it.
      if (currentIndex < 0 || leap.current !== undefined) return undefined;
      if (rows.current?.isVisible(currentIndex)) return currentKey;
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
    const from = leap.current ?? (currentIndex < 0 ? (rows.current?.getFirstVisible() ?? 0) : currentIndex);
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
      // The current row isn't loaded. The keys continue from the first visible row.
      if (currentIndex < 0) moveTo(from);
      return;
    }
    event.preventDefault();
    moveTo(Math.min(Math.max(0, target), last));
  };
  // The user has moved to a row that wasn't loaded yet. Makes it the current one when it's loaded.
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
    const first = keyAt(rows.current?.getFirstVisible() ?? 0);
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
  /** The current row that the list has already scrolled to. After that, the user may scroll elsewhere. */
  const reached = useRef<Key | undefined>(undefined);
  useEffect(() => {
    if (currentIndex >= 0 && currentKey !== reached.current) rows.current?.scrollToRow(currentIndex);
    if (currentIndex >= 0 || !isKeyDefined(currentKey)) reached.current = currentKey;
  }, [currentIndex, currentKey]);
  // Keeps the visible rows in place when rows above them are added or removed. At the very top, new rows become
  // visible.
  const before = useRef(data);
  useLayoutEffect(() => {
    const { current: old } = before;
    before.current = data;
    if (!old || !data) return;
    const first = rows.current?.getFirstVisible() ?? 0;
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
