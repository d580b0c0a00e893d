import type { DataProvider, Item, SortCriterion } from '../providers/contract.ts';
import type { MutationPart } from '../providers/events.ts';
import type { AccessibleContext } from './rowexpander/hostRows.ts';
import type { RowRecord, TableRow } from './rows.ts';
import type { RowPlace, ScrollPosition } from './tableOptions.ts';

/*
 * A table is one thing to its user, but some fourteen to its developers. Each is one class, made by the table, and knows the
 * others only by these interfaces.
 */

export interface TablePart {
  /** Called once, when the table's elements are there. Listeners end with the signal. */
  attach?(ended: AbortSignal): void;
  /** Called each time that the table comes into the page. The signal aborts when it leaves. */
  connect?(resources: AbortSignal): void;
  /** Called before the table is redrawn from its options. */
  reset?(): void;
}

/** Why sizes may have to be measured again. */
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
  | 'addRowDisplay';

export interface DataPart extends TablePart {
  /** Fails for `data` that is neither a provider nor an older source. */
  readonly provider: DataProvider | undefined;
  /** Whether rows are fetched as the user scrolls. */
  readonly isLoadMore: boolean;
  /** Whether there are rows behind the last one on show. */
  readonly hasMore: boolean;
  readonly isWaiting: boolean;
  /** Where the first row on show stands in the data. */
  readonly firstIndex: number;
  /** Fetches and draws the rows from the first on. Queues itself. */
  fetchFirst(reason: 'refresh' | 'dataRefresh' | 'dataSort', sortCriteria?: readonly SortCriterion[]): Promise<void>;
  /** Fetches the next block where there is room for it, or in any case. */
  fillViewport(isForced?: boolean): void;
  /** Undefined when the data can't look rows up. */
  lookUp(keys: readonly unknown[]): Promise<readonly Item[]> | undefined;
}

export interface StatusPart extends TablePart {
  /** Tells, after a while, that rows are on their way. Returns a function that ends it. */
  showLoading(): () => void;
  /** The same below the last row. */
  showLoadingMore(): () => void;
  /** The rows could not be loaded. Goes away when loading begins again, or by what it returns. */
  showFailure(retry: () => void): () => void;
  /** Tells below the last row that no more are shown than so many, although there are more. */
  showLimit(maxCount: number | undefined): void;
  /** Covers the row for a new record while its page saves it. */
  coverAddRow(): () => void;
  readonly isEmptyShown: boolean;
  readonly emptyRow: HTMLTableRowElement | undefined;
  showEmpty(): void;
  hideEmpty(): void;
  /** Follows the size of the table. */
  place(): void;
}

/** What rows that are fetched again have in common with those on show. */
export type NewRows = 'same' | 'others' | 'refreshed' | 'sorted';

export interface ScrollPositionPart extends TablePart {
  /** Goes where the page wants, as far as there are rows, and tells where that is. */
  resume(): void;
  /** Takes over a position that the page wrote, or that something in the table needs. Settles when it is reached or given up. */
  follow(position: ScrollPosition | null | undefined): Promise<void>;
  /** The row without which the wanted place can't be found. */
  getKeyToReach(): Promise<unknown>;
  /** Called before rows are fetched from the first on. */
  handleNewRows(kind: NewRows): void;
  /** Called when the scroller moved; with the event when the user did it. */
  tell(event?: Event): void;
}

export interface BodyPart extends TablePart {
  /** Takes the place of all rows on show. */
  draw(records: readonly RowRecord[]): Promise<void>;
  /** Draws rows below the others: at once where the user waits for them, or else in idle time, until the signal aborts. */
  append(
    records: readonly RowRecord[],
    how: { readonly isAwaited: boolean; readonly signal: AbortSignal },
  ): Promise<void>;
  /** Draws rows that came, each before the row that has its place now, and returns them. */
  insert(entries: readonly { readonly at: number; readonly record: RowRecord }[]): readonly TableRow[];
  /** Has a row change places with those that it passes. It never leaves the page, and so keeps the focus and what is written in it. */
  move(row: TableRow, to: number): void;
  remove(rows: readonly TableRow[]): void;
  /** Draws a row again, with other data or for another mode. */
  redraw(row: TableRow, record?: RowRecord): TableRow;
  /** Takes what is inside of rows out of the order of the Tab key, except where the user works in it. */
  finish(rows: readonly TableRow[]): Promise<void>;
}

export interface HeaderPart extends TablePart {
  /** Draws the column group, the header and the footer. */
  draw(): Promise<void>;
  drawFooter(): Promise<void>;
  /** Stands in the page until the caller removes it. */
  makeDragImage(columns: readonly number[]): HTMLElement;
}

export interface AddRowPart extends TablePart {
  /** The row for a new record, above all others. */
  readonly element: HTMLTableRowElement | undefined;
  /** Makes it, empties it or takes it away, as the options say. */
  draw(): Promise<void>;
  /** Follows other columns or data. What the user has written stays. */
  renew(): Promise<void>;
}

export interface Size {
  readonly width: number;
  readonly height: number;
}

/** How far something reaches out of the visible part: positive where it is cut off. */
export interface Overflow {
  readonly start: number;
  readonly end: number;
}

export interface LayoutPart extends TablePart {
  /** Moves the rows: the table's own scroller, or the one that the page names. */
  readonly scroller: HTMLElement;
  readonly hasOwnScroller: boolean;
  readonly scrollTop: number;
  /** From the start edge, in both reading directions. */
  readonly scrollLeft: number;
  readonly canScroll: { readonly x: boolean; readonly y: boolean };
  /** Whether the table has another size than when its columns were measured. */
  readonly isResized: boolean;
  /** Tells what the next `refresh` has to reckon with. */
  notify(update: TableUpdate): void;
  /** Brings widths, heights and frozen columns up to date. Called when the queue is empty. */
  refresh(isForced?: boolean): void;
  /** Prepares rows that are about to be inserted. */
  prepare(rows: readonly TableRow[]): void;
  placeAddRow(): void;
  /** `isQuiet` moves are not told as the user's. */
  scrollTo(position: { readonly x?: number; readonly y?: number }): void;
  /** Rows that leave above the view take no room from those below. */
  keepPlace(change: () => void): void;
  /** From where to where the scroller shows rows, in the coordinates of the window, which may show only a part of that. */
  readonly sight: { readonly top: number; readonly bottom: number };
  overflowOfRow(row: HTMLElement): Overflow;
  overflowOfColumn(column: number): Overflow;
  /** How far to scroll for the row to stand at the top. */
  topOf(row: HTMLElement): number;
  /** How far to scroll for the column to stand at the start; undefined for one that is not shown. */
  startOf(column: number): number | undefined;
  /** False for columns without a width. */
  isColumnVisible(column: number): boolean;
  widthOf(column: number): number;
  /** Writes widths into the page's columns. */
  setWidths(widths: ReadonlyMap<number, number>, event?: Event): void;
  /** Lets the user write the width of a column. */
  openWidthForm(column: number): Promise<void>;
  /** Whether the pointer stands on the edge between two columns that can be resized. */
  isOnResizeEdge(event: PointerEvent | MouseEvent): boolean;
  /** Starts to resize columns when the press is on such an edge. */
  startResize(event: PointerEvent): boolean;
  showColumnDrop(column: number, side: 'before' | 'after'): void;
  hideColumnDrop(): void;
}

/** The one row or cell that keys act on. */
export type ActiveElement =
  | { readonly type: 'row'; readonly index: number; readonly key: unknown }
  /** -1 is the cell of the check boxes. */
  | { readonly type: 'header' | 'footer'; readonly index: number }
  | { readonly type: 'addRow' | 'noData' };

export interface ActivateOptions {
  readonly event?: Event | undefined;
  /** Leaves the table where it is scrolled. */
  readonly isStill?: boolean;
}

export interface ActivePart extends TablePart {
  readonly current: ActiveElement | undefined;
  /** What stands for it in the page. */
  readonly element: Element | undefined;
  readonly hasFocus: boolean;
  /** False when a listener objected to the change of the current row. */
  activate(target: ActiveElement, options?: ActivateOptions): boolean;
  /** Finds its place again after rows or columns came or went. */
  resume(event?: Event): void;
  /** Moves the focus to the table itself. */
  focus(): void;
  /** Takes over the option `currentRow`. */
  follow(place: RowPlace | null): void;
  /** The first column that can be seen, from there on. */
  firstVisibleColumn(from: number, direction: 1 | -1): number | undefined;
  /** Scrolls no further than it has to. */
  revealRow(index: number): void;
  revealColumn(index: number): void;
}

export interface EditingPart extends TablePart {
  /** The row whose cells hold editors. */
  readonly row: { readonly index: number; readonly key: unknown } | undefined;
  /** Whether the user is among the controls inside the active element. */
  readonly isActionable: boolean;
  /** Keys and clicks wait while a page decides on the end of an edit. */
  readonly isPending: boolean;
  setActionable(isActionable: boolean, options?: { readonly keepsFocus?: boolean }): void;
  /** False when a listener objected. */
  begin(row: number, column: number, event?: Event): Promise<boolean>;
  end(options?: { readonly isCancelled?: boolean; readonly event?: Event }): Promise<boolean>;
  /** The edited row leaves the data. The page hears of it, but can't keep it. */
  abandon(): void;
  /** Takes over the option `editRow`. */
  follow(place: RowPlace | null): Promise<void>;
  /** What the templates of the row for a new record call. */
  submitAddRow(isCancelled: boolean, event?: Event): Promise<void>;
}

export interface SelectionPart extends TablePart {
  /** Rows and columns are never selected together. */
  readonly selectedColumns: readonly number[];
  isRowSelected(key: unknown): boolean;
  /** The selected row from which the selection began, or else the first one. */
  readonly anchorKey: unknown;
  /** Selects a row or column alone, or, as a toggle, beside the others. */
  select(target: { readonly row: number } | { readonly column: number }, options: { readonly isToggle: boolean }): void;
  selectRange(axis: 'row' | 'column', from: number, to: number): void;
  /** Whether fingers select single rows also where the theme has them drag a range. The user says so in the menu. */
  isNonContiguous: boolean;
  /** Lets a finger make a range of a selected row. */
  offerRange(row: number): void;
  selectAll(event?: Event): void;
  clearRows(): void;
  /** Takes over the option that the page wrote. */
  follow(option: 'selected' | 'selection' | 'selectionMode' | 'selectionRequired'): void;
  /** Called when rows were drawn. The first time, the page's selection is looked through. */
  settle(): void;
  /** Shows whether rows that were just drawn are selected. */
  show(rows: readonly TableRow[]): void;
  handleRemoval(keys: Iterable<unknown>): void;
  handleUpdate(detail: MutationPart): void;
  /** Called when rows were redrawn, and those in view may have no check box any more. */
  requestBoxes(): void;
  /** The check box above the others. */
  makeHeaderSelector(): HTMLElement;
}

export interface SortingPart extends TablePart {
  readonly sortedBy: SortCriterion | undefined;
  /** Takes over the order in which the data part got its rows. */
  follow(criteria: readonly SortCriterion[] | null | undefined): void;
  /** Sorts by the other direction, or first by the ascending one. */
  toggle(column: number, event?: Event): void;
  sort(column: number, direction: SortCriterion['direction'], event?: Event): void;
  /** Marks the sorted column in a header that was redrawn. */
  show(): void;
  /** The icon of a column under the pointer, or of the active one, tells that it can be sorted. */
  hint(column: number, isShown: boolean): void;
}

export interface DndPart extends TablePart {
  /** For each column, in the order of the page, its index before the user moved any. */
  readonly columnOrder: readonly number[] | undefined;
}

export interface AnnouncerPart extends TablePart {
  /** Reads out what is active now, and the cell of a column in it. */
  tellActive(column?: number): void;
  clear(): void;
  /** What a row expander knows of the row's place. */
  tellContext(context: AccessibleContext): void;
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
