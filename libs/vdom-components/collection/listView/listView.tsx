import type { ComponentChildren, Ref } from 'preact';
import { useEffect, useImperativeHandle, useRef } from 'preact/hooks';
import { useId } from '../../hooks/useId.ts';
import { classNames } from '../../utils/classNames.ts';
import { mergeProps } from '../../utils/mergeProps.ts';
import { isKeyDefined, noKeys, type SelectedKeys } from '../keys.ts';
import type { SelectionRules } from '../selection.ts';
import { useCollectionFocusRing } from '../useCollectionFocusRing.ts';
import { useCurrentKey } from '../useCurrentKey.ts';
import { type ChangeNotice, useSelection } from '../useSelection.ts';
import { VirtualizedCollection, type VirtualizedHandle } from '../virtualized/virtualizedCollection.tsx';
import {
  countRows,
  indexOfKey,
  indexOfNeighbour,
  itemAt,
  type ListData,
  type ListItem,
  type RangeRequest,
} from './listData.ts';
import { ListRow } from './listRow.tsx';
import { useRangeLoading } from './useRangeLoading.ts';
import { useRowsInPlace } from './useRowsInPlace.ts';
import './listView.css';
import { usePressedRow } from './usePressedRow.ts';
import { useShownData } from './useShownData.ts';

export interface ListViewHandle {
  focus(): void;
  /** Call this when the user searches. */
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

const arrowKeys = ['ArrowUp', 'ArrowDown'];

const jumpKeys = ['Home', 'End', 'PageUp', 'PageDown'];

const placeholderCount = 4;

/** A list of any length in which the user selects rows by clicks and keys. */
export function ListView<Data, Key>({
  ref,
  data: latestData,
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
  const pendingIndex = useRef<number | undefined>(undefined);
  const { data, pressProps, expectOtherRows } = usePressedRow(latestData, () => rows.current?.getFirstVisible() === 0);
  const { shownData, isLate } = useShownData(data);
  const onRenderedRange = useRangeLoading(latestData ?? undefined, onLoadRange);
  const currentIndex = shownData && isKeyDefined(currentKey) ? indexOfKey(shownData, currentKey) : -1;
  /** The last data that contained the current row. */
  const dataWithCurrent = useRef(shownData);
  if (currentIndex >= 0) dataWithCurrent.current = shownData;

  const keyAt = (index: number) => shownData && itemAt(shownData, index)?.metadata.key;
  const keyFromEvent = ({ target }: Event): Key | undefined => {
    if (target === list.current) {
      // If the user has scrolled the current row out of view, the first key press only scrolls back to it.
      if (currentIndex < 0 || pendingIndex.current !== undefined) return undefined;
      if (rows.current?.isVisible(currentIndex)) return currentKey;
      rows.current?.scrollToRow(currentIndex);
      return undefined;
    }
    const row = target instanceof Element && target.closest<HTMLElement>('[data-index]');
    return row ? keyAt(Number(row.dataset.index)) : undefined;
  };
  const findNeighbour = (key: Key, isUpwards: boolean) => {
    const index = shownData ? indexOfKey(shownData, key) : -1;
    return index < 0 ? undefined : keyAt(isUpwards ? index - 1 : index + 1);
  };

  /** Returns the position from which a key continues if the current row was removed or isn't loaded. */
  const findStart = (isUpwards: boolean) => {
    const { current: previous } = dataWithCurrent;
    const neighbour = shownData && previous ? indexOfNeighbour(shownData, previous, currentKey, isUpwards) : -1;
    if (neighbour >= 0 && rows.current?.isVisible(neighbour)) return neighbour;
    return rows.current?.getFirstVisible() ?? 0;
  };
  const moveTo = (index: number) => {
    const key = keyAt(index);
    pendingIndex.current = isKeyDefined(key) ? undefined : index;
    if (isKeyDefined(key)) onCurrentKeyChange?.({ value: key });
    else rows.current?.scrollToRow(index);
  };
  const onKeyDown = (event: KeyboardEvent) => {
    const { key, shiftKey, ctrlKey, metaKey, altKey } = event;
    if (!shownData || !onCurrentKeyChange || shiftKey || ctrlKey || metaKey || altKey) return;
    const lastIndex = shownData.totalSize - 1;
    const from = pendingIndex.current ?? (currentIndex < 0 ? findStart(key === 'ArrowUp') : currentIndex);
    const targets: Readonly<Record<string, number | undefined>> = {
      Home: 0,
      End: lastIndex,
      PageUp: rows.current?.getPageEnd(from, true),
      PageDown: rows.current?.getPageEnd(from, false),
    };
    const target = targets[key];
    if (target === undefined) {
      if (!arrowKeys.includes(key)) return;
      pendingIndex.current = undefined;
      if (currentIndex < 0) moveTo(from);
      return;
    }
    event.preventDefault();
    moveTo(Math.min(Math.max(0, target), lastIndex));
  };
  // The user has moved to a row that wasn't loaded yet. Makes it the current one when it's loaded.
  useEffect(() => {
    if (pendingIndex.current !== undefined && isKeyDefined(keyAt(pendingIndex.current))) moveTo(pendingIndex.current);
  }, [shownData]);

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
  const [hasFocusRing, focusRingProps] = useCollectionFocusRing(isInside, [...arrowKeys, ...jumpKeys]);
  const onFocus = () => {
    const first = keyAt(rows.current?.getFirstVisible() ?? 0);
    if (currentIndex < 0 && isKeyDefined(first)) onCurrentKeyChange?.({ value: first });
  };

  useImperativeHandle(
    ref ?? null,
    () => ({
      focus: () => list.current?.focus({ preventScroll: true }),
      scrollToStart: () => {
        expectOtherRows();
        rows.current?.scrollToStart();
      },
    }),
    [],
  );
  /** The current row that the list has already scrolled to. After that, the user may scroll elsewhere. */
  const scrolledTo = useRef<{ readonly key: Key | undefined; readonly index: number }>({ key: undefined, index: -1 });
  useEffect(() => {
    const { key, index } = scrolledTo.current;
    // The row may have moved. Keyboard users must still see it, because the next key applies to it.
    const hasLeftView = hasFocusRing && index >= 0 && rows.current?.isVisible(index) === true;
    if (currentIndex >= 0 && (currentKey !== key || hasLeftView)) rows.current?.scrollToRow(currentIndex);
    if (currentIndex >= 0 || !isKeyDefined(currentKey)) scrolledTo.current = { key: currentKey, index: currentIndex };
  }, [currentIndex, currentKey]);
  useRowsInPlace(data, rows);

  const isEmpty = shownData?.totalSize === 0 && shownData.sizePrecision === 'exact';
  const count = shownData ? countRows(shownData) : isLate ? placeholderCount : 0;
  const size = shownData?.sizePrecision === 'exact' ? shownData.totalSize : -1;
  return (
    <>
      {isEmpty && noData}
      <div
        {...mergeProps(selectionProps, currentKeyProps, focusRingProps, pressProps, { onFocus, onKeyDown })}
        ref={list}
        id={id}
        class={classNames(['kx-list', gridlines === 'hidden' && 'kx-list-gridless'])}
        role="listbox"
        tabIndex={0}
        hidden={isEmpty}
        aria-label={accessibleSummary}
        aria-multiselectable={mode === 'multiple'}
        aria-busy={!shownData}
        aria-activedescendant={currentIndex < 0 ? undefined : `${id}-${currentIndex}`}
      >
        <VirtualizedCollection ref={rows} scroller={list} count={count} onRange={onRenderedRange}>
          {(index) => (
            <ListRow
              key={index}
              id={`${id}-${index}`}
              index={index}
              size={size}
              item={shownData && itemAt(shownData, index)}
              mode={mode}
              selectedKeys={selectedKeys}
              onSelectionChange={onSelectionChange}
              isCurrent={index === currentIndex}
              hasFocusRing={hasFocusRing}
              draw={children}
            />
          )}
        </VirtualizedCollection>
      </div>
    </>
  );
}
