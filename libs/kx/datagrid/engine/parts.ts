import type { GridAxis, GridDataSource, GridPlace, GridSort } from '../../providers/gridContract.ts';
import type { CellContext, HeaderAxis, HeaderContext, LabelContext } from '../contexts.ts';
import type { GridSelectionRange } from '../gridOptions.ts';
import type { CellRange } from './cellRanges.ts';
import type { Shift } from './changes.ts';
import type { Block } from './scrolling/fetches.ts';
import type { GridCell, GridHeader } from './types.ts';

/*
 * Interfaces between the parts of a grid. Each part is a class that the grid creates, and knows the others only by
 * these interfaces.
 */

export interface GridPart {
  /**
   * Called once, when the grid's elements exist. The signal aborts when the grid is destroyed, and must end all
   * listeners.
   */
  attach?(ended: AbortSignal): void;
  /** Called each time the grid is added to the document. The signal aborts when it is removed. */
  connect?(resources: AbortSignal): void;
  /** Called before everything is redrawn. */
  reset?(): void;
  /** Called when cells were added, removed or moved. */
  placed?(): void;
}

export type SortDirection = GridSort['direction'];

/** Position of a new block relative to the drawn ones. Blocks inside fill the gaps that `shift` has left. */
export type Side =
  'all' | 'rowsBefore' | 'rowsInside' | 'rowsAfter' | 'columnsBefore' | 'columnsInside' | 'columnsAfter';

export interface BlocksPart extends GridPart {
  /**
   * Draws a block next to the existing ones or, with "all", in their place. `at` is its start in pixels. Returns how
   * far the existing cells have moved, since the size of those before them is only known now.
   */
  draw(block: Block, side: Side, at?: GridPlace<number>): GridPlace<number>;
  /** Removes everything outside these rows and columns. */
  keepOnly(rows: GridPlaceRange, columns: GridPlaceRange): void;
  /**
   * Adjusts the drawn cells to inserted rows or columns or, if `by` is negative, to removed ones. Leaves gaps for
   * inserted ones. Call `place` afterwards to move everything on the screen.
   */
  shift(axis: GridAxis, at: number, by: number): void;
  /** Drops what the user has entered in rows that were removed from the data. */
  forgetRows(keys: readonly unknown[]): void;
  /** Redraws cells, for example to start or end editing. */
  redraw(...cells: readonly GridCell[]): void;
  /**
   * Redraws cells whose data has changed. A cell in which the user is typing is only redrawn when the focus leaves it.
   */
  update(cells: readonly GridCell[]): void;
  /** Whether the user is typing in a cell that has changed or moved. The focus has to stay there. */
  readonly isTyping: boolean;
  /** Cell in which the user was typing when it was removed, until it's drawn again or dropped. */
  readonly removedTypedCell: GridCell | undefined;
  /** Shows a cell whose row has left the page in front of the active one, so that the user can type in it. */
  showLeftCell(cell: GridCell): void;
  /** Shows the name of its row at that cell, until it's drawn again. */
  labelTypedCell(rowName: string): void;
  /** Removes the element of that cell. */
  dropTypedCell(): void;
  /** Replaces the existing headers of a block. Headers in groups can't be redrawn alone. */
  redrawHeaders(axis: GridAxis, block: Block): void;
  /** Moves cells and headers to the current positions of their rows and columns. */
  place(): void;
  /** Where the layers of cells and headers begin, in pixels from the start of the data. */
  readonly origin: GridPlace<number>;
  /** Returns the thickness of each header level of an axis, in pixels. */
  levelSizes(axis: HeaderAxis): readonly number[];
  contextOf(cell: GridCell): CellContext;
  contextOfHeader(header: GridHeader): HeaderContext;
  contextOfLabel(axis: HeaderAxis, level: number): LabelContext | undefined;
  clear(): void;
}

export interface GridPlaceRange {
  readonly first: number;
  /** Index after the last one. */
  readonly end: number;
}

/** Row and column from which everything is fetched again. */
export interface ReloadStart extends Partial<GridPlace<number>> {
  /** True if this can wait until the user has finished editing. */
  readonly canWait?: boolean;
  /** Whether the rows may be others than before, so that the selected and the active ones have to be found again. */
  readonly isRefresh?: boolean;
}

export interface ViewportPart extends GridPart {
  /** Scroll position, in pixels from the start edges of the data. */
  readonly left: number;
  readonly top: number;
  /** Size of the visible area of cells, in pixels. */
  readonly width: number;
  readonly height: number;
  /** True if rows and columns are fetched wherever the user scrolls to, false if they are only added at the end. */
  readonly isVirtual: boolean;
  /** Maximum number of rows or columns to fetch. Infinite if unknown. */
  limitOf(axis: GridAxis): number;
  /** Starts over at the position in the option `scrollPosition`. */
  start(): Promise<void>;
  /** Whether the drawn cells are outdated, so that the positions in later changes don't apply to them. */
  readonly isRefreshing: boolean;
  /**
   * Fetches everything again after any change of the data. The previous cells stay visible until the new ones arrive.
   */
  refresh(options?: {
    /** True if the rows are on another page than before, so that the user starts at the first one. */
    readonly isOtherPage?: boolean;
  }): Promise<void>;
  /** Scrolls to `scrollPosition` after the application has changed it. */
  applyScrollPosition(): Promise<void>;
  /** Called when the grid was resized, or is visible again. Returns false if it has to start over. */
  continueAfterResize(change: { readonly wasHidden: boolean }): boolean;
  /** Called when the data has changed while the grid was hidden. */
  invalidate(): void;
  /** Reports the current position. Other rows may be visible although the user hasn't scrolled. */
  updatePosition(): void;
  /** Whether missing cells are being fetched. The response may be older than a change that is reported now. */
  readonly isFilling: boolean;
  /** Fetches missing cells. Resolves when there is nothing left to fetch, or when a request has failed. */
  fill(): Promise<void>;
  /** Like `fill`, after rows or columns were inserted or removed. Responses in flight may be outdated. */
  refill(): Promise<void>;
  /** Fetches the drawn cells again. Keeps the scroll position, or takes the user to another row or column. */
  reload(from?: ReloadStart): Promise<void>;
  scrollTo(place: { readonly left?: number; readonly top?: number }): void;
  /**
   * Call this before rows move. The returned function scrolls the control that the user is using back to where it was.
   */
  holdUsedControl(): () => void;
  /** Scrolls up or down by a page, of which one row stays visible. Returns false if that isn't possible. */
  turnPage(by: 1 | -1): boolean;
  /**
   * Scrolls just far enough to show a row and a column. Resolves when both are drawn, can't be fetched, or the user has
   * scrolled elsewhere. -1 leaves an axis unchanged.
   */
  reveal(place: GridPlace<number>): Promise<void>;
  /** Called when the size of rows, columns or the grid has changed. */
  resize(): void;
}

export type ActiveItem =
  | { readonly type: 'cell'; readonly row: number; readonly column: number }
  | { readonly type: 'header'; readonly axis: HeaderAxis; readonly index: number; readonly level: number }
  | { readonly type: 'label'; readonly axis: HeaderAxis; readonly level: number };

export interface ActivePart extends GridPart {
  /** Whether keys may still be meant for a cell that was just removed. */
  readonly isUnexpected: boolean;
  /** Whether the active cell is there only because its row or column was removed or has left the page. */
  readonly isUnchosen: boolean;
  /** Called when another cell has taken the place of the user's one. It's unexpected for a moment. */
  expectNoKeys(): void;
  /** Called when the user has chosen the active cell. */
  expectKeys(): void;
  readonly current: ActiveItem | undefined;
  /** Element of the active cell, header or label. Undefined while it isn't drawn. */
  readonly element: HTMLElement | undefined;
  /**
   * Makes something the target of keys, and shows it. Resolves to false if it was already active, a listener objected,
   * or it can't be shown.
   */
  activate(target: ActiveItem, options?: { readonly event?: Event; readonly isStill?: boolean }): Promise<boolean>;
  /**
   * Activates a visible item immediately. Returns false if a listener objected. Callers must then leave the selection
   * as it is, too.
   */
  goTo(target: ActiveItem, event: Event): boolean;
  /** Marks the active cell, header or label again after a redraw. */
  show(): void;
  /** Called after everything was redrawn. The active row and column may have moved. */
  restore(): void;
  clear(): void;
  /**
   * Called when rows or columns were inserted or, if `by` is negative, removed. A removed row that is inserted again
   * with the same key was moved.
   */
  shift(axis: GridAxis, at: number, by: number, key?: unknown): void;
  /** Called when the active row or column has moved, before it is drawn there. */
  moveTo(axis: GridAxis, index: number): void;
  /** Called after all shifts, to report the new position to the application. */
  reportMove(event?: Event): void;
  focus(): void;
}

export interface SelectionPart extends GridPart {
  readonly ranges: readonly CellRange[];
  /** Whether the user can select more than one cell or row. */
  readonly isMultiple: boolean;
  readonly unit: 'none' | 'cell' | 'row';
  /** Whether each press adds to the selection, as with the Control key. */
  isDiscontiguous: boolean;
  /** Moving corner of the range that the user is extending, by keys or by dragging. */
  frontier: GridPlace<number> | undefined;
  set(ranges: readonly CellRange[], event?: Event): void;
  /**
   * Selects a cell or, if the user selects rows, its row. With `isAdded`, adds it to the selection, or deselects it if
   * it's already selected.
   */
  select(place: GridPlace<number>, options?: { readonly event?: Event; readonly isAdded?: boolean }): void;
  /** Updates the selection after keys have moved the user. Without a place, the user has moved to a header or label. */
  followKeys(place: GridPlace<number> | undefined, before: ActiveItem | undefined, event?: Event): void;
  /** Extends the selection from the active cell to another one. Returns false if that isn't possible. */
  extendTo(place: GridPlace<number>, event?: Event): boolean;
  /**
   * Extends or shrinks the selection by one step, in a grid with the given numbers of rows and columns. Returns the
   * moved corner, or undefined if that isn't possible.
   */
  extendBy(axis: GridAxis, step: 1 | -1, counts: GridPlace<number>, event?: Event): GridPlace<number> | undefined;
  /** Selects whole rows or columns. By keys or with `isAdded`, deselects them if they are already selected. */
  selectAlong(
    axis: GridAxis,
    first: number,
    last: number,
    options?: { readonly event?: Event; readonly isAdded?: boolean },
  ): void;
  selectAll(event?: Event): void;
  clear(event?: Event): void;
  /** Describes a range for the application, with the keys of its corners if they are known. */
  describe(range: CellRange): GridSelectionRange;
  /**
   * Called when rows or columns were inserted or, if `by` is negative, removed. A removed row that is inserted again
   * with the same key stays selected.
   */
  shift(shift: Shift): void;
  /** Called after all shifts of a change. */
  endShift(): void;
  /**
   * Called before all cells are drawn again, when the rows may be in another order. `isOtherData` is true if the
   * application has replaced the data.
   */
  rememberRows(options?: { readonly isOtherData?: boolean }): void;
  /** Updates which of the cells are marked as selected. */
  show(cells: Iterable<GridCell>): void;
}

export interface EditingPart extends GridPart {
  readonly cell: GridPlace<number> | undefined;
  /** Keys of the edited cell. */
  readonly keys: GridPlace<unknown> | undefined;
  /**
   * Called when rows or columns were inserted or, if `by` is negative, removed. A removed row that is inserted again
   * with the same key was moved.
   */
  shift(axis: GridAxis, at: number, by: number, key?: unknown): void;
  /** Called when the application has changed the option `editMode`. */
  applyEditMode(): void;
  /** Resolves to false if a listener objected, or the cell can't be edited. */
  begin(event?: Event): Promise<boolean>;
  end(options?: {
    readonly isCancelled?: boolean;
    /** True if the user didn't end the edit and may continue typing. */
    readonly isInterrupted?: boolean;
    readonly event?: Event;
  }): Promise<boolean>;
  /** Resolves when the current edit has ended. */
  whenEnded(): Promise<void>;
  /** Called before the edited row or column is removed or moved. The application can still read the typed value. */
  handleLostCell(axis: GridAxis, isMoved: boolean): void;
  /** Whether the field of a cell that is being removed is about to get the focus. */
  isOpening(cell: GridCell): boolean;
  /**
   * Called when the active cell was removed. The cell is undefined if its row was deleted, not only moved to another
   * page.
   */
  holdLeftCell(cell: GridCell | undefined, rowName?: string): void;
  /** Whether the row in which the user is typing is on another page now. */
  readonly isAway: boolean;
  /** Ends the edit. The application can still read the typed value. */
  abandon(options: { readonly isDeleted: boolean }): void;
  /** Called before a cell is removed or redrawn. The focus may be in one of its controls. */
  holdControl(cell: GridCell): void;
  /** Called when the active cell is drawn and has the focus. Returns the focus to the control that had it before. */
  returnToControl(element: HTMLElement): void;
}

export interface SortingPart extends GridPart {
  /** Reverses the direction. The first sort is ascending. */
  toggle(header: GridHeader, event?: Event): void;
  sort(header: GridHeader, direction: SortDirection, event?: Event): void;
  /** Returns the directions in which the header can sort, except the current one. */
  directionsOf(header: GridHeader): readonly SortDirection[];
  /** Adds the icons for sorting and expanding to a new header. */
  addIcons(header: GridHeader): void;
  /** Called when the data is replaced, possibly during a sort. */
  abandon(source: GridDataSource | undefined): void;
  /** Called when the option that makes headers sortable has changed. */
  updateIcons(): void;
  /** Shows that the data source has expanded or collapsed a group. */
  showGroup(key: unknown, isOpen: boolean): void;
}

export interface ResizePart extends GridPart {
  isOnEdge(event: MouseEvent): boolean;
  /** Starts resizing if the press is on an edge that can be moved. Returns whether it is. */
  start(event: PointerEvent): boolean;
  /** Fits the row or column before the edge to its longest content. Returns false if the pointer isn't on an edge. */
  fit(event: MouseEvent): boolean;
  /** Whether the user may resize the row, column or header level of an item. */
  canResize(item: ActiveItem, dimension: 'width' | 'height'): boolean;
  /** Changes a size by a number of pixels, within its limits. */
  resizeBy(item: ActiveItem, dimension: 'width' | 'height', change: number, event?: Event): void;
  fitToContent(item: ActiveItem, dimension: 'width' | 'height'): void;
  /** Called when the headers of a row or column were drawn, before their sizes are used. */
  applyPendingSize(axis: GridAxis, index: number): void;
  /** Called when rows or columns were inserted or, if `by` is negative, removed. */
  shift(axis: GridAxis, at: number, by: number): void;
  /** Called when the rows or columns were sorted. */
  reorder(axis: GridAxis): void;
}

export interface TransferPart extends GridPart {
  /** Whether the application allows the action. */
  isAllowed(action: 'cut' | 'copy' | 'paste' | 'fill'): boolean;
  /** Cuts or copies the selected range. Like `paste` and `cancel`, returns whether that was possible. */
  take(action: 'cut' | 'copy', event: Event): boolean;
  paste(event: Event): boolean;
  cancel(): boolean;
  /** Asks the application to copy the first row or column of the selection to the rest of it. */
  fill(direction: 'down' | 'end', event: Event): boolean;
  /** Whether cells were cut or copied, and not pasted yet. */
  readonly isPending: boolean;
  /** Called when rows or columns were inserted or removed. */
  shift(axis: GridAxis, at: number, by: number): void;
  /** Called when the selection has changed. */
  updateFillHandle(): void;
}

export interface RowMovePart extends GridPart {
  /** Whether the application allows the user to move rows. */
  readonly isEnabled: boolean;
  /** Whether a row was cut, and not pasted yet. */
  readonly isPending: boolean;
  /**
   * True right after a row was dropped. The other rows have already made room for it, and must not be animated again.
   */
  readonly isDropped: boolean;
  /**
   * Cuts the row of a cell or header, to paste it before another one. Uses the active row by default. Like `paste` and
   * `cancel`, returns whether that was possible.
   */
  cut(item?: ActiveItem): boolean;
  paste(event: Event, item?: ActiveItem): boolean;
  cancel(): boolean;
  /** Starts dragging if the press is on the active row. Returns whether it is. */
  start(event: PointerEvent): boolean;
  /** Called when another row becomes active. */
  markDragHandles(): void;
  /** Called when rows or columns were inserted or removed. */
  shift(axis: GridAxis, at: number, by: number, key?: unknown): void;
}

export interface ChangesPart extends GridPart {
  /** Called when the user has finished editing, to apply changes that had to wait. */
  resume(): void;
  /** Waits until the changed content of a cell has arrived, or can't be fetched. */
  whenCurrent(cell: GridCell): Promise<void>;
}

export interface TextsPart extends GridPart {
  /** Describes the size of the grid. */
  summarize(): void;
  /** Announces an event, by the key of its text. */
  announce(key: string, parameters?: object): void;
  /** Describes the user's position. Leaves out everything that is the same as in the previous position. */
  describeActive(active: ActiveItem, before: ActiveItem | undefined): void;
  /** Labels an element with the user's position, which screen readers read out when the element gets the focus. */
  labelElement(element: HTMLElement): void;
  unlabelElement(element: HTMLElement): void;
  /** True while the focus is on the element that makes screen readers read out the active cell again. */
  readonly isReading: boolean;
  /** Reads the active cell, header or label out again. Returns false if it isn't drawn. */
  readActive(): boolean;
}

export interface StatusPart extends GridPart {
  /** Shows a loading message after a delay. Returns a function that ends it. */
  showLoading(): () => void;
  /**
   * Shows that only this many rows or columns are displayed, although there are more. Returns whether the space for the
   * grid has changed.
   */
  showLimit(maxCount: number | undefined): boolean;
  /** Shows an error with a button to retry. Returns a function that removes it. */
  showFailure(retry: () => void): () => void;
  showEmpty(isEmpty: boolean): void;
}

export interface GridParts {
  readonly blocks: BlocksPart;
  readonly viewport: ViewportPart;
  readonly status: StatusPart;
  readonly active: ActivePart;
  readonly selection: SelectionPart;
  readonly editing: EditingPart;
  readonly sorting: SortingPart;
  readonly changes: ChangesPart;
  readonly resize: ResizePart;
  readonly transfer: TransferPart;
  readonly rowMove: RowMovePart;
  readonly texts: TextsPart;
}
