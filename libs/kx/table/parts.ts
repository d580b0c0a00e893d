import type { DataProvider, Item, SortCriterion } from '../providers/contract.ts';
import type { MutationPart } from '../providers/events.ts';
import type { AccessibleContext } from './rowexpander/hostRows.ts';
import type { RowRecord, TableRow } from './rows.ts';
import type { RowPlace, ScrollPosition } from './tableOptions.ts';

/*
 * A table consists of about fourteen parts. Each one is a class that the table creates, and that only knows the others
 * through these interfaces.
 */

export interface TablePart {
  /** Called once, when the elements of the table exist. The signal is aborted when the table is destroyed. */
  attach?(ended: AbortSignal): void;
  /** Called each time the table is added to the document. The signal is aborted when it's removed. */
  connect?(resources: AbortSignal): void;
  /** Called before the table is rendered again from its options. */
  reset?(): void;
}

/** Changes after which sizes may have to be measured again. */
export type TableUpdate =
  | 'refresh'
  | 'dataRefresh'
  | 'dataSort'
  | 'attached'
  | 'shown'
  | 'resize'
  | 'columnResize'
  | 'columnReorder'
  | 'rowsAdded'
  | 'rowsRemoved'
  | 'rowRefresh'
  | 'addRowDisplay'
  | 'footerRefresh';

export interface DataPart extends TablePart {
  /** Throws if `data` is neither a data provider nor an older data source. */
  readonly provider: DataProvider | undefined;
  /** Whether more rows are fetched as the user scrolls. */
  readonly isLoadMore: boolean;
  /** Whether more rows can be loaded after the last displayed one. */
  readonly hasMore: boolean;
  /** Whether the first rows are being fetched. */
  readonly isWaiting: boolean;
  /** Index of the first displayed row in the data. */
  readonly firstIndex: number;
  /** Fetches and renders the rows from the start. Queues its own tasks. */
  fetchFirst(reason: 'refresh' | 'dataRefresh' | 'dataSort', sortCriteria?: readonly SortCriterion[]): Promise<void>;
  /** Fetches the next block of rows if there is room for it, or always if it's forced. */
  fillViewport(isForced?: boolean): void;
  /** Undefined if the data can't look up rows. */
  lookUp(keys: readonly unknown[]): Promise<readonly Item[]> | undefined;
}

export interface StatusPart extends TablePart {
  /**
   * Shows after a short delay that rows are loading. With `keepsRows`, only screen readers are told, so that the user
   * can go on with the displayed rows. Returns a function that hides the indicator.
   */
  showLoading(keepsRows: boolean): () => void;
  /** Shows below the last row that more rows are loading. Returns a function that hides the indicator. */
  showLoadingMore(): () => void;
  /** Shows that rows couldn't be loaded, until loading starts again or the returned function is called. */
  showFailure(retry: () => void): () => void;
  /** Shows below the last row that the maximum is reached although there are more rows. Undefined hides this notice. */
  showLimit(maxCount: number | undefined): void;
  /** Covers the row for a new record while the application saves it. */
  coverAddRow(): () => void;
  readonly isEmptyShown: boolean;
  readonly emptyRow: HTMLTableRowElement | undefined;
  showEmpty(): void;
  hideEmpty(): void;
  /** Adapts the loading indicator to the size of the table. */
  place(): void;
}

/**
 * Relation of newly fetched rows to the displayed ones. "others" are rows of different data, and "otherPage" those of
 * another page of the same data.
 */
export type NewRows = 'same' | 'others' | 'otherPage' | 'refreshed' | 'sorted';

export interface ScrollPositionPart extends TablePart {
  /** Scrolls to the requested position as soon as its rows are loaded, and reports the resulting position. */
  resume(): void;
  /** Scrolls to a position that the application or another part requests. Resolves when it's reached or given up. */
  scrollToRequested(position: ScrollPosition | null | undefined): Promise<void>;
  /** Returns the key of a row that must be loaded to reach the requested position. */
  getKeyToReach(): Promise<unknown>;
  /** Called before rows are fetched from the start. */
  handleNewRows(kind: NewRows): void;
  /** Reports the scroll position. `event` is undefined if the user didn't cause the scrolling. */
  report(event?: Event): void;
}

export interface BodyPart extends TablePart {
  /** Whether all cells are texts, which are complete as soon as they're rendered. */
  readonly isPlain: boolean;
  /** Replaces all displayed rows. */
  draw(records: readonly RowRecord[]): Promise<void>;
  /**
   * Renders rows below the others: immediately if the user is waiting for them, otherwise in idle time until the signal
   * is aborted.
   */
  append(
    records: readonly RowRecord[],
    options: { readonly isAwaited: boolean; readonly signal: AbortSignal },
  ): Promise<void>;
  /**
   * Renders added rows and returns them. `at` is the index of a row after all of them are inserted. The entries must be
   * sorted by it.
   */
  insert(entries: readonly { readonly at: number; readonly record: RowRecord }[]): readonly TableRow[];
  /**
   * Moves a row by moving all rows that it passes. The row itself stays in the document, and so keeps the focus and the
   * user's input.
   */
  move(row: TableRow, to: number): void;
  remove(rows: readonly TableRow[]): void;
  /** Removes the cells of a row that is about to be removed. */
  clear(row: TableRow): void;
  /** Drops what the user has entered in rows that were removed from the data. */
  forget(keys: readonly unknown[]): void;
  /**
   * Renders a row again, with other data or in another mode. Pass false for `keepsInput` after an edit, which may have
   * been canceled.
   */
  redraw(row: TableRow, record?: RowRecord, keepsInput?: boolean): TableRow;
  /** Removes the content of rows from the tab order, except where the user is working in it. */
  finish(rows: readonly TableRow[]): Promise<void>;
}

export interface HeaderPart extends TablePart {
  /** Renders the column group, the header and the footer. */
  draw(): Promise<void>;
  drawFooter(): Promise<void>;
  /** The image stays in the document until the caller removes it. */
  makeDragImage(columns: readonly number[]): HTMLElement;
}

export interface AddRowPart extends TablePart {
  /** The row for a new record, above all others. */
  readonly element: HTMLTableRowElement | undefined;
  /** Creates, empties or removes the row, depending on the options. */
  draw(): Promise<void>;
  /** Adapts the row to changed columns or data. The user's input stays. */
  adapt(): Promise<void>;
}

export interface Size {
  readonly width: number;
  readonly height: number;
}

/** Distances by which an element extends beyond the visible area. Positive if it's cut off. */
export interface Overflow {
  readonly start: number;
  readonly end: number;
}

export interface LayoutPart extends TablePart {
  /** Element that scrolls the rows: the table's own scroller, or the one that the application specifies. */
  readonly scroller: HTMLElement;
  readonly hasOwnScroller: boolean;
  readonly scrollTop: number;
  /** Distance from the start edge, in both reading directions. */
  readonly scrollLeft: number;
  readonly canScroll: { readonly x: boolean; readonly y: boolean };
  /** Whether the size of the table has changed since its columns were measured. */
  readonly isResized: boolean;
  /** Records a change that the next `refresh` has to consider. */
  notify(update: TableUpdate): void;
  /** Updates widths, heights and frozen columns. Called when the queue is empty. */
  refresh(isForced?: boolean): void;
  /** Prepares rows that will be inserted. */
  prepare(rows: readonly TableRow[]): void;
  placeAddRow(): void;
  /** Scrolls the table. This isn't reported as scrolling by the user. */
  scrollTo(position: { readonly x?: number; readonly y?: number }): void;
  /** Scrolls down by a distance in the window. */
  scrollBy(distance: number): void;
  /** Keeps visible rows in place during a change, even if rows above them are removed. */
  keepScrollPosition(change: () => void): void;
  /**
   * Call this before rows change in several steps. The returned function scrolls the first visible row that is still
   * displayed back to where it was. Rows with keys in `moving` may move elsewhere, so they aren't held.
   */
  holdVisibleRows(moving?: ReadonlySet<unknown>): () => void;
  /** Vertical range in which the scroller shows rows, in window coordinates. It can extend beyond the window. */
  readonly visibleRange: { readonly top: number; readonly bottom: number };
  overflowOfRow(row: HTMLElement): Overflow;
  overflowOfColumn(column: number): Overflow;
  /** Returns the scroll position at which the row is at the top. */
  topOf(row: HTMLElement): number;
  /** Returns the scroll position at which the column is at the start. Undefined for an unknown column. */
  startOf(column: number): number | undefined;
  /** False for columns without a width. */
  isColumnVisible(column: number): boolean;
  widthOf(column: number): number;
  /** Writes widths into the application's `columns`. */
  setWidths(widths: ReadonlyMap<number, number>, event?: Event): void;
  /** Lets the user enter the width of a column. */
  openWidthForm(column: number): Promise<void>;
  /** Whether the pointer is on the edge between two columns that can be resized. */
  isOnResizeEdge(event: PointerEvent | MouseEvent): boolean;
  /** Starts to resize two columns if the pointer is on the edge between them. Returns whether it did. */
  startResize(event: PointerEvent): boolean;
  showColumnDrop(column: number, side: 'before' | 'after'): void;
  hideColumnDrop(): void;
}

/** The row or cell that keys act on. */
export type ActiveElement =
  | { readonly type: 'row'; readonly index: number; readonly key: unknown }
  /** -1 is the cell in the column of check boxes. */
  | { readonly type: 'header' | 'footer'; readonly index: number }
  | { readonly type: 'addRow' | 'noData' };

export interface ActivateOptions {
  readonly event?: Event | undefined;
  /** Keeps the scroll position. */
  readonly keepsScroll?: boolean;
}

export interface ActivePart extends TablePart {
  readonly current: ActiveElement | undefined;
  /** Element of the active row or cell. */
  readonly element: Element | undefined;
  readonly hasFocus: boolean;
  /** Whether keys may still be meant for a row that was just removed. */
  readonly isUnexpected: boolean;
  /** Whether the active row is there only because another one was removed or has left the page. */
  readonly isUnchosen: boolean;
  /** Returns false if a listener refuses the change. */
  activate(target: ActiveElement, options?: ActivateOptions): boolean;
  /** Finds the active row or cell again after rows or columns were added or removed. */
  resume(event?: Event): void;
  /** Moves the focus to the table itself. */
  focus(): void;
  /** Applies the option `currentRow`. */
  applyCurrentRow(place: RowPlace | null): void;
  /** Returns the first visible column, starting at this index. */
  firstVisibleColumn(from: number, direction: 1 | -1): number | undefined;
  /** Scrolls no further than necessary. */
  revealRow(index: number): void;
  revealColumn(index: number): void;
}

export interface EditingPart extends TablePart {
  /** The row in edit mode. */
  readonly row: { readonly index: number; readonly key: unknown } | undefined;
  /** Whether the user is working with the controls in the active element. */
  readonly isActionable: boolean;
  /** True while the application decides whether an edit may start or end. */
  readonly isPending: boolean;
  setActionable(isActionable: boolean, options?: { readonly keepsFocus?: boolean }): void;
  /** Returns false if a listener objects. */
  begin(row: number, column: number, event?: Event): Promise<boolean>;
  end(options?: { readonly isCancelled?: boolean; readonly event?: Event }): Promise<boolean>;
  /** Resolves when the current edit has ended. */
  whenEnded(): Promise<void>;
  /**
   * Ends the edit because the data that the table is about to display lacks its row, for example because it's on
   * another page. Returns false if the row has to stay: the application refuses the input, or hasn't accepted it yet.
   */
  leaveMissingRow(): boolean;
  /** Cancels the edit because its row was deleted. Listeners can't prevent it. */
  abandon(): void;
  /** Applies the option `editRow`. */
  applyEditRow(place: RowPlace | null): Promise<void>;
  /**
   * Also called by the templates of the row for a new record. Returns whether the user can enter the next record there.
   */
  submitAddRow(isCancelled: boolean, event?: Event): Promise<boolean>;
}

export interface SelectionPart extends TablePart {
  /** Rows and columns are never selected together. */
  readonly selectedColumns: readonly number[];
  isRowSelected(key: unknown): boolean;
  /** Key of the selected row where the selection started, or else of the first selected row. */
  readonly anchorKey: unknown;
  /** Selects only this row or column. As a toggle, selects or deselects it and keeps the others. */
  select(
    target: { readonly row: TableRow | undefined } | { readonly column: number },
    options: { readonly isToggle: boolean },
  ): void;
  /** The indexes refer to `order` if it is given. It contains the keys of rows or columns. */
  selectRange(axis: 'row' | 'column', from: number, to: number, order?: readonly unknown[]): void;
  /**
   * Whether touch selects single rows, even if the theme lets touch users drag a range. Users choose this in the menu.
   */
  isNonContiguous: boolean;
  /** Shows handles with which touch users can turn a selected row into a range. */
  offerRange(row: number): void;
  selectAll(event?: Event): void;
  clearRows(): void;
  /** Applies an option that the application has set. */
  applyOption(option: 'selected' | 'selection' | 'selectionMode' | 'selectionRequired'): void;
  /** Called after rows were rendered. The first time, this validates the application's selection. */
  settle(): void;
  /** Shows on newly rendered rows whether they're selected. */
  show(rows: readonly TableRow[]): void;
  handleRemoval(keys: Iterable<unknown>): void;
  handleUpdate(detail: MutationPart): void;
  /** Called when selected rows may have other indexes than before. */
  updateIndexes(): void;
  /** Call this after rows were rendered again, since visible ones may have lost their check boxes. */
  requestBoxes(): void;
  /** Creates the check box that selects all rows. */
  makeHeaderSelector(): HTMLElement;
}

export interface SortingPart extends TablePart {
  readonly sortedBy: SortCriterion | undefined;
  /** Sets `sortedBy` to the order in which the rows were fetched, and marks the sorted column. */
  showOrder(criteria: readonly SortCriterion[] | null | undefined): void;
  /** Sorts in ascending order, or in descending order if the column is already sorted in ascending order. */
  toggle(column: number, event?: Event): void;
  sort(column: number, direction: SortCriterion['direction'], event?: Event): void;
  /** Marks the sorted column after the header was rendered again. */
  show(): void;
  /** Shows or hides the sort icon of an unsorted column, when it's under the pointer or active. */
  hint(column: number, isShown: boolean): void;
}

export interface DndPart extends TablePart {
  /** For each column, its index before the user moved any. Undefined if none was moved. */
  readonly columnOrder: readonly number[] | undefined;
}

export interface AnnouncerPart extends TablePart {
  /** Announces the active row or cell. With a column, announces its cell in the active row. */
  announceActive(column?: number): void;
  clear(): void;
  /** Announces the position of a row in its tree, which a row expander reports. */
  announceContext(context: AccessibleContext): void;
  announce(text: string): void;
}

export interface TableParts {
  readonly data: DataPart;
  readonly status: StatusPart;
  readonly scrollPosition: ScrollPositionPart;
  readonly body: BodyPart;
  readonly header: HeaderPart;
  readonly addRow: AddRowPart;
  readonly layout: LayoutPart;
  readonly active: ActivePart;
  readonly editing: EditingPart;
  readonly selection: SelectionPart;
  readonly sorting: SortingPart;
  readonly dnd: DndPart;
  readonly announcer: AnnouncerPart;
}
