import type { GridAxis, GridPlace, GridSort } from '../../providers/gridContract.ts';
import type { CellContext, HeaderAxis, HeaderContext, LabelContext } from '../contexts.ts';
import type { GridSelectionRange } from '../gridOptions.ts';
import type { CellRange } from './cellRanges.ts';
import type { Block } from './scrolling/fetches.ts';
import type { GridCell, GridHeader } from './types.ts';

/*
 * What one part of a grid offers the others. Each is one class, made by the grid, and knows the others only by these interfaces.
 */

export interface GridPart {
  /** Called once, when the grid's elements are there. Listeners end with the signal. */
  attach?(ended: AbortSignal): void;
  /** Called each time that the grid comes into the page. The signal aborts when it leaves. */
  connect?(resources: AbortSignal): void;
  /** Called before everything is redrawn. */
  reset?(): void;
  /** Called when cells came, went or have another place. */
  placed?(): void;
}

export type SortDirection = GridSort['direction'];

/** On which side of what is drawn a block comes. Inside it fills what `shift` has left open. */
export type Side =
  'all' | 'rowsBefore' | 'rowsInside' | 'rowsAfter' | 'columnsBefore' | 'columnsInside' | 'columnsAfter';

export interface BlocksPart extends GridPart {
  /**
   * Draws a block beside the others, or in their place, where `at` says where it begins in pixels. Returns how far those that were
   * there have moved, since only now it is known how much room the ones before them take.
   */
  draw(block: Block, side: Side, at?: GridPlace<number>): GridPlace<number>;
  /** Removes what stands outside of these rows and columns. */
  keepOnly(rows: GridPlaceRange, columns: GridPlaceRange): void;
  /**
   * Moves what is drawn along when rows or columns came or, with `by` below 0, went. Those that came are left open, and all is only
   * put in its place by `place`.
   */
  shift(axis: GridAxis, at: number, by: number): void;
  /** Redraws cells, such as for another mode. */
  redraw(...cells: readonly GridCell[]): void;
  /** Draws the headers of a block in the place of those that are there. Headers below groups can't be drawn alone. */
  redrawHeaders(axis: GridAxis, block: Block): void;
  /** Puts cells and headers where their rows and columns are now. */
  place(): void;
  /** Where the layers of cells and headers begin in the data. */
  readonly origin: GridPlace<number>;
  /** How thick each level of the headers of an axis is. */
  levelSizes(axis: HeaderAxis): readonly number[];
  contextOf(cell: GridCell): CellContext;
  contextOfHeader(header: GridHeader): HeaderContext;
  contextOfLabel(axis: HeaderAxis, level: number): LabelContext | undefined;
  clear(): void;
}

export interface GridPlaceRange {
  readonly first: number;
  /** Behind the last one. */
  readonly end: number;
}

/** From where on all is fetched again, and whether that can wait until the user has written what they are writing. */
export type Renewal = Partial<GridPlace<number>> & { readonly canWait?: boolean };

export interface ViewportPart extends GridPart {
  /** How far the data are scrolled, from their start edges. */
  readonly left: number;
  readonly top: number;
  /** What is seen of the cells at once. */
  readonly width: number;
  readonly height: number;
  /** Whether rows and columns are fetched where the user scrolls to, or only added at the end. */
  readonly isVirtual: boolean;
  /** How many rows or columns may be fetched, as far as it is known. */
  limitOf(axis: GridAxis): number;
  /** Starts over, where the option `scrollPosition` says. */
  start(): Promise<void>;
  /** Goes where the page has put that option. */
  follow(): Promise<void>;
  /** Called when the grid has another size or, after it was away, can be seen again. Returns false when it has to start over. */
  goOn(change: { readonly wasAway: boolean }): boolean;
  /** Called when the data have changed while the grid was out of sight. */
  expire(): void;
  /** Fetches what is missing, and settles when nothing is. */
  fill(): Promise<void>;
  /** The same after rows or columns came or went: what is on its way may be from before. */
  refill(): Promise<void>;
  /** Fetches what is drawn once more, and leaves the user where they are or takes them to another row or column. */
  reload(from?: Renewal): Promise<void>;
  scrollTo(place: { readonly left?: number; readonly top?: number }): void;
  /** Shows the rows below or above those that are seen, of which one stays. Returns false when there are none. */
  turnPage(by: 1 | -1): boolean;
  /**
   * Scrolls no further than it has to, and settles when the row and column are drawn, can't be fetched, or the user has scrolled
   * elsewhere. -1 leaves an axis as it is.
   */
  reveal(place: GridPlace<number>): Promise<void>;
  /** Called when sizes of rows, columns or of the grid changed. */
  resize(): void;
}

export type ActiveThing =
  | { readonly type: 'cell'; readonly row: number; readonly column: number }
  | { readonly type: 'header'; readonly axis: HeaderAxis; readonly index: number; readonly level: number }
  | { readonly type: 'label'; readonly axis: HeaderAxis; readonly level: number };

export interface ActivePart extends GridPart {
  readonly current: ActiveThing | undefined;
  /** Undefined while it is out of sight. */
  readonly element: HTMLElement | undefined;
  /** Makes something the one that keys act on, and shows it. False when a listener objected, or it can't be shown. */
  activate(target: ActiveThing, options?: { readonly event?: Event; readonly isStill?: boolean }): Promise<boolean>;
  /** The same for something in sight, at once. Returns false when a listener objected, and all that goes with it has to stay, too. */
  goTo(target: ActiveThing, event: Event): boolean;
  /** Marks it again after it was redrawn. */
  show(): void;
  /** Called after everything was redrawn, when the same row and column may stand elsewhere. */
  restore(): void;
  clear(): void;
  /** Rows or columns came, or went where `by` is below 0. A row that went and comes again with the same key was moved. */
  shift(axis: GridAxis, at: number, by: number, key?: unknown): void;
  /** Called when its row or column stands elsewhere, before it is drawn there. */
  moveTo(axis: GridAxis, index: number): void;
  /** Called after all of them, to tell the page where the active thing is now. */
  settle(event?: Event): void;
  focus(): void;
}

export interface SelectionPart extends GridPart {
  readonly ranges: readonly CellRange[];
  /** Whether the user may select several things at once. */
  readonly isMultiple: boolean;
  readonly unit: 'none' | 'cell' | 'row';
  /** Whether each press selects something beside the rest, as with the control key. */
  isDiscontiguous: boolean;
  /** The far corner of what the user is extending, by keys or by dragging. */
  frontier: GridPlace<number> | undefined;
  set(ranges: readonly CellRange[], event?: Event): void;
  /** Selects a cell or, where that is the unit, its row: alone, or beside the others. */
  select(place: GridPlace<number>, options?: { readonly event?: Event; readonly isAdded?: boolean }): void;
  /** Goes along with the active cell, when keys take the user on from another one. Without a place, they have gone to a header. */
  followKeys(place: GridPlace<number> | undefined, before: ActiveThing | undefined, event?: Event): void;
  /** From the active cell to another one. */
  extendTo(place: GridPlace<number>, event?: Event): void;
  /**
   * One step further, or back, in a grid with so many rows and columns. Returns the corner that has moved, and undefined when none
   * could.
   */
  extendBy(axis: GridAxis, step: 1 | -1, counts: GridPlace<number>, event?: Event): GridPlace<number> | undefined;
  /** Whole rows or columns. Selected once more, they are no longer selected. */
  selectAlong(
    axis: GridAxis,
    first: number,
    last: number,
    options?: { readonly event?: Event; readonly isAdded?: boolean },
  ): void;
  selectAll(event?: Event): void;
  clear(event?: Event): void;
  /** As pages are told of a range, with the keys of its corners as far as they are known. */
  describe(range: CellRange): GridSelectionRange;
  /** Rows or columns came, or went where `by` is below 0. */
  shift(axis: GridAxis, at: number, by: number): void;
  /** Marks cells that were just drawn. */
  show(cells: Iterable<GridCell>): void;
}

export interface EditingPart extends GridPart {
  readonly cell: GridPlace<number> | undefined;
  /** Rows or columns came, or went where `by` is below 0. */
  shift(axis: GridAxis, at: number, by: number): void;
  /** Called when the page let the user edit, or no longer. */
  follow(): void;
  /** False when a listener objected, or the cell can't be edited. */
  begin(event?: Event): Promise<boolean>;
  end(options?: {
    readonly isCancelled?: boolean;
    /** Whether the user hasn't asked for it, and may go on writing. */
    readonly isInterrupted?: boolean;
    readonly event?: Event;
  }): Promise<boolean>;
  /** Called when the edited row or column goes, or moves elsewhere. The page can still take what was written. */
  lose(isMoved: boolean): void;
}

export interface SortingPart extends GridPart {
  /** By the other direction, or first by the ascending one. */
  toggle(header: GridHeader, event?: Event): void;
  sort(header: GridHeader, direction: SortDirection, event?: Event): void;
  /** The directions in which the header could sort and does not yet. */
  directionsOf(header: GridHeader): readonly SortDirection[];
  /** Adds what sorts and opens to a header that was just drawn. */
  decorate(header: GridHeader): void;
  /** Called when other data take the place of those that are being sorted. */
  abandon(): void;
  /** Called when others may sort than before. */
  follow(): void;
  /** Shows that the data have opened or closed a group. */
  showGroup(key: unknown, isOpen: boolean): void;
}

export interface ResizePart extends GridPart {
  isOnEdge(event: MouseEvent): boolean;
  /** Starts to size something when the press is on an edge that can be moved. */
  start(event: PointerEvent): boolean;
  /** Gives the row or column before the edge the size of its longest content. False where there is no edge. */
  fit(event: MouseEvent): boolean;
  /** Whether the user may change the row, column or level of headers that something stands in. */
  canResize(thing: ActiveThing, dimension: 'width' | 'height'): boolean;
  /** In pixels, as far as its limits allow. */
  resizeBy(thing: ActiveThing, dimension: 'width' | 'height', change: number, event?: Event): void;
  fitToContent(thing: ActiveThing, dimension: 'width' | 'height'): void;
  /** Called when the headers of a row or column were just drawn, before their sizes count. */
  arrive(axis: GridAxis, index: number): void;
  /** Rows or columns came, or went where `by` is below 0. */
  shift(axis: GridAxis, at: number, by: number): void;
  /** Called when the rows or columns were sorted. */
  reorder(axis: GridAxis): void;
}

export interface TransferPart extends GridPart {
  /** Whether the page lets the user do it. */
  may(action: 'cut' | 'copy' | 'paste' | 'fill'): boolean;
  /** Each returns whether it could be done. */
  take(action: 'cut' | 'copy', event: Event): boolean;
  paste(event: Event): boolean;
  cancel(): boolean;
  /** Asks for the first row or column of the selection to be repeated in the others. */
  fill(direction: 'down' | 'end', event: Event): boolean;
  /** Whether cells are cut or copied, and not pasted yet. */
  readonly isPending: boolean;
  /** Rows or columns came or went. */
  shift(axis: GridAxis, at: number, by: number): void;
  /** Called when the selection has changed. */
  follow(): void;
}

export interface RowMovePart extends GridPart {
  /** Whether the page lets the user move rows. */
  readonly isEnabled: boolean;
  /** Whether a row is cut, and not pasted yet. */
  readonly isPending: boolean;
  /** Whether a row was just dropped where the user has already seen the others make room for it. */
  readonly isDropped: boolean;
  /** Takes the active row, until it is pasted before another one. Each returns whether it could be done. */
  cut(): boolean;
  paste(event: Event): boolean;
  cancel(): boolean;
  /** Starts to drag a row when the press is on the active one. */
  start(event: PointerEvent): boolean;
  /** Called when another row is the active one. */
  follow(): void;
}

export interface ChangesPart extends GridPart {
  /** Called when the user has left a cell, for whom changes waited. */
  resume(): void;
}

export interface TextsPart extends GridPart {
  /** Says how much there is. */
  summarize(): void;
  /** Says something that happened, by the key of its text. */
  announce(key: string, parameters?: object): void;
  /** Says where the user is. Of the place that they come from, it leaves out what is the same. */
  tellActive(active: ActiveThing, before: ActiveThing | undefined): void;
  /** Has the place read out together with an element that takes the focus. */
  name(element: HTMLElement): void;
  unname(element: HTMLElement): void;
  /** Whether the focus is only away from the active cell to have it read out. */
  readonly isReading: boolean;
  /** Reads the active cell, header or label out once more. False when there is none on show. */
  readActive(): boolean;
}

export interface StatusPart extends GridPart {
  /** Tells, after a while, that something is on its way. Returns a function that ends it. */
  showLoading(): () => void;
  /** Tells that no more than so many are shown, although there are more. Returns whether that takes or gives the grid room. */
  showLimit(maxCount: number | undefined): boolean;
  /** Returns a function that removes the message. */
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
