/*
 * Turns presses, taps, drags and double clicks in the grid body into selection, sorting, hover
 * styles and cell editing. A mouse press on a cell or selectable header is handled at pointerdown,
 * and its keys are kept so that the click after it isn't handled twice; touch is handled at the
 * click. A press may also begin a drag, which later pointer events extend and a pointerup or
 * pointercancel on the window ends. Items are remembered by key across events because they may be
 * redrawn in between. If a listener refuses a move, the drag ends and the press doesn't take the
 * focus.
 */
import { clickPressedItem } from '../../kernel/dom/clickPressedItem.ts';
import { isMetaKeyPressed } from '../../kernel/dom/domUtils.ts';
import { isFormFieldTarget } from '../../kernel/dom/isFormFieldTarget.ts';
import { isChromeEvent } from '../../kernel/dom/scrollBar.ts';
import { equals } from '../../kernel/keyUtils.ts';
import type { GridPlace } from '../../providers/gridContract.ts';
import { EdgeScroll } from '../../widget/gestures/edgeScroll.ts';
import { followPointer } from '../../widget/gestures/followPointer.ts';
import { PointerTravel } from '../../widget/gestures/pointerTravel.ts';
import { gridClass } from '../classes.ts';
import { findIndexes } from './active/findByKeys.ts';
import { type CellRange, covers, isInRange, overlap, subtract, wholeLines } from './cellRanges.ts';
import type { GridActive } from './gridActive.ts';
import type { GridEditing } from './gridEditing.ts';
import type { GridInput } from './gridInput.ts';
import type { GridSorting } from './gridSorting.ts';
import type { GridHost } from './host.ts';
import type { GridPart } from './parts.ts';
import { cellNear, viewOfCells } from './scrolling/visibleCells.ts';
import { areaOf, growAroundCells } from './selection/areas.ts';
import { type GridCell, type GridHeader, headerAxes, indexAxisOf } from './types.ts';

/** Maximum time between the taps of a double tap, in milliseconds. */
const doubleTapTimeout = 250;
const hoverClass = 'kx-hover';

/** Selection in progress while the user drags. */
type DragSelection =
  | { readonly type: 'cells'; over: HTMLElement }
  | { readonly type: 'headers'; readonly from: GridHeader; readonly before: readonly CellRange[]; over?: GridHeader };

/**
 * Code tells the two shapes apart with `'cell' in item`. A header needs its axis and level as well
 * as its key, and `#elementOf` compares all three.
 */
type ItemKeys = { readonly cell: GridCell['keys'] } | { readonly header: Pick<GridHeader, 'axis' | 'level' | 'key'> };

/** Handles mouse and touch input in a grid. */
export class GridPointer implements GridPart {
  /**
   * Set by a press that may select several items. Cleared on release, on a refused move, or when
   * the pointer enters something with no button down. While it is undefined, mouse movement only
   * changes the hover style.
   */
  #dragSelection: DragSelection | undefined;
  /** True if the press selects cells, so that it must not select text. */
  #isSelecting = false;
  /**
   * `end` is the time of the click that finished the tap. `item` is undefined if the tap hit
   * neither a cell nor a header, and such a tap never starts a double tap.
   */
  #lastTap: { readonly item: ItemKeys | undefined; readonly end: number } | undefined;
  /**
   * Decided at pointerdown but used at the click, since the time limit runs from the end of the
   * first tap to the start of the second.
   */
  #isSecondTap = false;
  /** True if a listener refused to let the user leave the current cell. */
  #isRefused = false;
  /** Cell or header for which a mouse press was handled. The click that follows is ignored. */
  #pressedItem: ItemKeys | undefined;
  /**
   * Shared by the press, `#enter` and the edge scrolling, so that they agree on whether the
   * pointer has moved far enough for a drag.
   */
  readonly #travel = new PointerTravel();
  /**
   * Elements that carry the hover class now, kept so that the class can be removed without
   * searching the grid.
   */
  #hovered: readonly HTMLElement[] = [];
  #stopEdgeScroll: (() => void) | undefined;

  constructor(
    private readonly host: GridHost,
    private readonly active: GridActive,
    private readonly editing: GridEditing,
    private readonly sorting: GridSorting,
    private readonly input: GridInput,
  ) {}

  /**
   * Presses, clicks and double clicks are ignored while the grid is disabled. The listeners for
   * hovering, text selection and focus have no such check.
   */
  attach(ended: AbortSignal): void {
    const { databody } = this.host.frame;
    // These callbacks exchange keys instead of elements, so that a pressed item can still be
    // recognized if its element was replaced before the click.
    const findKey = (target: EventTarget | null) => this.#findItem(target);
    const findElement = (item: ItemKeys) => this.#elementOf(item);
    const clickUndrawn = (item: ItemKeys, event: PointerEvent) => void this.#clickUndrawn(item, event);
    const getDrawn = () => this.#drawn.map((item) => [keysOf(item), item.element] as const);
    clickPressedItem(databody, { findKey, findElement, clickUndrawn, getDrawn }, ended);
    // Reads the option at each event, so enabling or disabling the grid takes effect without
    // adding the listeners again.
    const whileEnabled =
      <Each extends Event>(handle: (event: Each) => void) =>
      (event: Each) => {
        if (!this.host.read('disabled')) handle(event);
      };
    databody.addEventListener(
      'pointerdown',
      whileEnabled((event) => this.#press(event)),
      { signal: ended },
    );
    databody.addEventListener('pointerover', (event) => this.#enter(event), { signal: ended });
    const keepText = (event: Event) => {
      if (this.#isSelecting && !isFormFieldTarget(event.target)) event.preventDefault();
    };
    // Otherwise the browser would move the focus to the pressed element.
    const keepFocus = (event: Event) => (this.#isRefused || isChromeEvent(event)) && event.preventDefault();
    // The browser fires pointerdown before mousedown, so if no cell was being edited, `#press` has
    // already set `#isRefused` for this press.
    databody.addEventListener('mousedown', keepFocus, { signal: ended });
    databody.addEventListener('selectstart', keepText, { signal: ended });
    databody.addEventListener('pointerleave', () => this.#hover([]), { signal: ended });
    databody.addEventListener(
      'click',
      whileEnabled((event) => this.#click(event)),
      { signal: ended },
    );
    databody.addEventListener(
      'dblclick',
      whileEnabled((event) => void this.#edit(event)),
      { signal: ended },
    );
  }

  /**
   * Listens on the window because the user may release the button outside the grid body, where its
   * own listeners would miss it.
   */
  connect(resources: AbortSignal): void {
    window.addEventListener('pointerup', () => this.#release(), { signal: resources });
    window.addEventListener('pointercancel', () => this.#release(), { signal: resources });
    resources.addEventListener('abort', () => {
      this.#stopEdgeScroll?.();
      this.#dragSelection = undefined;
    });
  }

  /**
   * Forgets the hovered elements without touching their classes. `#dragSelection` stays, so a drag
   * in progress can still be extended by entering cells.
   */
  reset(): void {
    this.#stopEdgeScroll?.();
    this.#hovered = [];
  }

  get #drawn(): readonly (GridCell | GridHeader)[] {
    const { cells, headers } = this.host;
    return [...headerAxes.flatMap((axis) => [...headers.of(axis)]), ...cells.all()];
  }

  /**
   * Cells are looked up first, and headers only if no cell contains the target.
   */
  #findDrawn(target: EventTarget | null): GridCell | GridHeader | undefined {
    const { cells, headers } = this.host;
    return cells.containing(target) ?? headers.containing(target);
  }

  #findItem(target: EventTarget | null): ItemKeys | undefined {
    const item = this.#findDrawn(target);
    return item && keysOf(item);
  }

  /**
   * Searches only what is drawn at the moment, and returns undefined for an item that isn't.
   */
  #elementOf(item: ItemKeys): HTMLElement | undefined {
    const { cells, headers } = this.host;
    if ('cell' in item) return [...cells.all()].find(({ keys }) => equals(keys, item.cell))?.element;
    const { axis, level, key } = item.header;
    return headers.of(axis).find((each) => each.level === level && equals(each.key, key))?.element;
  }

  #press(event: PointerEvent): void {
    const { host, editing } = this;
    const { target, timeStamp } = event;
    const isTouch = event.pointerType === 'touch';
    // Has to come before the early returns, or a later click on the previously pressed item would
    // be taken as handled.
    this.#pressedItem = undefined;
    // Users can scroll while they are editing a cell.
    if (isChromeEvent(event)) return;
    this.#travel.press(event);
    const last = this.#lastTap;
    // The cell may have been drawn again since the first tap.
    const isSameItem = last?.item !== undefined && equals(last.item, this.#findItem(target));
    // With a first tap that ended at 1000, a press on the same item at 1200 is a second tap (200 <
    // 250), but one at 1250 is not.
    this.#isSecondTap = isTouch && isSameItem && timeStamp - last.end < doubleTapTimeout;
    // Resizing and moving rows take precedence over selection. `#pressedItem` is still undefined
    // here, so a click that follows isn't treated as handled.
    if (host.parts.resize.start(event) || host.parts.rowMove.start(event)) return;
    const cell = host.cells.containing(target);
    const edited = editing.cell;
    const isInEdit = cell !== undefined && edited?.row === cell.row && edited.column === cell.column;
    const isMouse = !isTouch && event.button === 0;
    // A press on an icon counts as a press on no header, so that it doesn't select. The click then
    // sorts, expands or collapses.
    const header = cell || isOnIcon(target) ? undefined : host.headers.containing(target);
    // In a field, the drag selects text.
    this.#isSelecting = isMouse && !isInEdit && !isFormFieldTarget(target) && host.parts.selection.isMultiple;
    if (this.#isSelecting) {
      // Must be read before `select` below changes the ranges, because a header drag computes each
      // new selection from this state. With Shift, a header press extends the selection instead of
      // starting a drag.
      const before = host.parts.selection.ranges;
      const headers = header && !event.shiftKey && ({ type: 'headers', from: header, before } as const);
      this.#dragSelection = cell ? { type: 'cells', over: cell.element } : headers || undefined;
      this.#scrollAtEdges(event);
    }
    this.#isRefused = false;
    if (isInEdit) return;
    // If nothing can be selected, the click that follows sorts by the header.
    const pressedHeader = host.parts.selection.unit === 'none' ? undefined : header;
    // Touch is left to the click, which the browser doesn't fire if the finger scrolls. Otherwise,
    // scrolling would change the selection.
    const isHandled = isMouse && (cell ?? pressedHeader) !== undefined;
    this.#pressedItem = isHandled ? this.#findItem(target) : undefined;
    // Returns false only if a listener refused the move. A press that isn't handled here counts as
    // accepted.
    const select = () => {
      if (!isHandled) return true;
      if (cell) return this.#clickCell(event, placeOf(cell));
      return !pressedHeader || this.#selectHeader(event, pressedHeader);
    };
    // An open edit has to end before the active cell changes, so `select` is passed on and runs as
    // part of ending it. Without an edit, it runs at once.
    if (edited) void this.#leaveEdit(event, select);
    else this.#isRefused = !select();
  }

  /**
   * The press is refused if the edit can't end or if the new cell or header is refused.
   * `isAccepted` starts as true because `onEnd` may not run, and then the result of `end` decides.
   */
  async #leaveEdit(event: PointerEvent, select: () => boolean): Promise<void> {
    let isAccepted = true;
    const onEnd = () => {
      isAccepted = select();
    };
    this.#isRefused = !(await this.editing.end({ event, onEnd })) || !isAccepted;
    if (this.#isRefused) this.#dragSelection = undefined;
  }

  #enter(event: PointerEvent): void {
    const { host } = this;
    // No button is down, so the release was missed and the drag is over.
    if (event.buttons === 0) this.#dragSelection = undefined;
    const cell = host.cells.containing(event.target);
    // Updated on each entry, even without a drag. During a drag, nothing is extended until the
    // pointer has moved far enough, so a slightly shaky click selects one item.
    const hasMoved = this.#travel.update(event);
    if (this.#dragSelection && !hasMoved) return;
    if (this.#dragSelection) this.#extendSelection(host.headers.containing(event.target), cell, event);
    else if (event.pointerType === 'mouse') this.#hover(cell ? this.#findSelectableElements(cell) : []);
  }

  #extendSelection(header: GridHeader | undefined, cell: GridCell | undefined, event: PointerEvent): void {
    const dragSelection = this.#dragSelection;
    const { headers, parts } = this.host;
    if (dragSelection?.type === 'headers') {
      const { from, over } = dragSelection;
      // Over cells, the selection continues with their rows or columns.
      const to = header ?? (cell && headers.at(from.axis, cell[indexAxisOf(from.axis)], from.level));
      // Does nothing until the drag first reaches another header. After that, the pressed header
      // counts too: dragging from column 2 to 4 and back to 2 leaves only column 2 selected.
      if (to && (over || to !== from)) this.#selectDraggedHeaders(dragSelection, to, event);
    } else if (dragSelection && cell && cell.element !== dragSelection.over) {
      // Remembering the cell avoids extending the selection again while the pointer stays within
      // it.
      dragSelection.over = cell.element;
      parts.selection.extendTo(placeOf(cell), event);
    }
  }

  /** Scrolls when the user drags a selection beyond the visible area. */
  #scrollAtEdges(event: PointerEvent): void {
    const { host } = this;
    // Depends on `#dragSelection`, so the press must set that before it calls this method.
    const axis = this.#dragSelection?.type === 'headers' ? indexAxisOf(this.#dragSelection.from.axis) : 'both';
    // Passes no header, only the cell near the pointer. A header drag converts that cell to the
    // header of its row or column.
    const extendSelection = (last: PointerEvent) => this.#extendSelection(undefined, cellNear(host, last), last);
    const edges = new EdgeScroll(viewOfCells(host, axis), extendSelection, 0);
    const move = (next: PointerEvent) => {
      // Has to be read before `update`, which may end the resting state. The comparison detects
      // the moment when the movement becomes a drag.
      const wasResting = this.#travel.isResting;
      // The pointer may have entered the next cell before it had moved far enough.
      if (this.#travel.update(next) && wasResting && this.#dragSelection)
        this.#extendSelection(host.headers.containing(next.target), host.cells.containing(next.target), next);
      if (this.#dragSelection) edges.move(next);
    };
    this.#stopEdgeScroll?.();
    this.#stopEdgeScroll = followPointer(event, { move, end: () => edges.stop() });
  }

  /**
   * Selects all rows or columns from the pressed header to another one. If the user is adding to the selection and the
   * pressed header was already selected, deselects them instead.
   */
  #selectDraggedHeaders(
    dragSelection: Extract<DragSelection, { type: 'headers' }>,
    to: GridHeader,
    event: PointerEvent,
  ): void {
    const { selection } = this.host.parts;
    const { from, before } = dragSelection;
    // Headers of a row and a column can't form one range, so such a target leaves the selection as
    // it was.
    if (indexAxisOf(to.axis) !== indexAxisOf(from.axis) || !this.#canSelectAlong(from)) return;
    dragSelection.over = to;
    const isAdding = this.#isAdding(event);
    const [range, pressed] = [linesBetween(from, to), linesBetween(from, from)];
    // Subtracts from the ranges before the drag, not from the current ones, so lines become
    // selected again when the user drags back over them.
    if (isAdding && before.some((each) => covers(each, pressed))) {
      selection.set(
        before.flatMap((each) => subtract(each, range)),
        event,
      );
      return;
    }
    const { axis, index, level } = from;
    // The pressed header stays the active one throughout the drag, while only the range changes.
    // If a listener refuses it, the drag ends.
    if (!this.active.goTo({ type: 'header', axis, index, level }, event)) {
      this.#dragSelection = undefined;
      return;
    }
    selection.set([...(isAdding ? before : []), range], event);
  }

  /**
   * If the grid selects rows, column headers can't select anything.
   */
  #canSelectAlong({ axis }: GridHeader): boolean {
    return this.host.parts.selection.unit !== 'row' || indexAxisOf(axis) === 'row';
  }

  /**
   * Extends the selection from the active header, or from the active row, to the one that was clicked with the Shift
   * key. Returns false if that isn't possible.
   */
  #extendHeaders(to: GridHeader, event: MouseEvent): boolean {
    const { selection } = this.host.parts;
    const { current } = this.active;
    const indexAxis = indexAxisOf(to.axis);
    const isPossible = event.shiftKey && selection.isMultiple && this.#canSelectAlong(to);
    if (isPossible && current?.type === 'cell' && selection.unit === 'row') {
      // Includes the whole clicked header. With row 5 active, a header at index 2 with extent 2
      // extends to row 2, and one at index 7 with extent 3 extends to row 9.
      const row = to.index < current.row ? to.index : to.index + to.extent - 1;
      selection.extendTo({ ...current, row }, event);
      return true;
    }
    if (!isPossible || current?.type !== 'header' || indexAxisOf(current.axis) !== indexAxis) return false;
    // If the active header can't be found, it counts as a single row or column.
    const from = this.host.headers.at(current.axis, current.index, current.level) ?? { ...current, extent: 1 };
    selection.frontier = { row: -1, column: -1, [indexAxis]: to.index };
    // When adding, the last range is replaced by the extended one and the earlier ranges stay.
    selection.set([...(this.#isAdding(event) ? selection.ranges.slice(0, -1) : []), linesBetween(from, to)], event);
    return true;
  }

  /** Returns the elements that a press would select. */
  #findSelectableElements({ row, column }: GridPlace<number>): readonly HTMLElement[] {
    const { cells, parts } = this.host;
    const { unit } = parts.selection;
    if (unit === 'none') return [];
    const cell = cells.at(row, column);
    if (unit === 'cell') return cell ? [cell.element] : [];
    // If whole rows are selected, each drawn cell that overlaps the grown row is included, even if
    // it starts in another row.
    const rows = growAroundCells(wholeLines('row', row, row), cells);
    return [...cells.all()].filter((each) => overlap(areaOf(each), rows)).map(({ element }) => element);
  }

  #hover(elements: readonly HTMLElement[]): void {
    // Removes before adding, so that elements in both lists keep the class.
    for (const element of this.#hovered) element.classList.remove(hoverClass);
    for (const element of elements) element.classList.add(hoverClass);
    this.#hovered = elements;
  }

  #release(): void {
    const dragSelection = this.#dragSelection;
    this.#dragSelection = undefined;
    // `over` is set only once a header drag has selected something, so a plain press on a header
    // stops here.
    if (dragSelection?.type !== 'headers' || !dragSelection.over) return;
    // After dragging from a header to one that contains it or is inside it, keys continue from the header where the
    // drag ended.
    const { axis, index, level, extent } = dragSelection.over;
    const isOther = level !== dragSelection.from.level && axis === dragSelection.from.axis;
    const [from, to] = [dragSelection.from, dragSelection.over].map((each) => linesBetween(each, each));
    if (isOther && extent + dragSelection.from.extent > 2 && from && to && (covers(from, to) || covers(to, from))) {
      void this.active.activate({ type: 'header', axis, index, level });
    }
  }

  #click(event: MouseEvent): void {
    const { host } = this;
    const { target, timeStamp } = event;
    const isTap = event instanceof PointerEvent && event.pointerType === 'touch';
    const isSecondTap = isTap && this.#isSecondTap;
    // A second tap isn't stored, so a third quick tap starts a new pair instead of editing again.
    this.#lastTap = isTap && !isSecondTap ? { item: this.#findItem(target), end: timeStamp } : undefined;
    if (this.#isRefused) return;
    // The click is skipped only if it hits the item that was pressed. Releasing the mouse over
    // another item doesn't count as handled.
    const wasHandled = this.#pressedItem !== undefined && equals(this.#pressedItem, this.#findItem(target));
    this.#pressedItem = undefined;
    const cell = host.cells.containing(target);
    if (!cell) {
      if (!wasHandled) this.#clickHeader(event);
      return;
    }
    // Not every browser fires a double click for two taps.
    if (isSecondTap) {
      void this.#edit(event);
      return;
    }
    const edited = this.editing.cell;
    if (wasHandled || (edited?.row === cell.row && edited.column === cell.column)) return;
    // If the cell is refused, the focus goes back to the active one.
    if (!this.#clickCell(event, placeOf(cell))) this.active.focus();
  }

  /** Selects a row that has moved away during a tap, but doesn't scroll to it. */
  async #clickUndrawn(item: ItemKeys, event: PointerEvent): Promise<void> {
    const { host } = this;
    const wasHandled = equals(this.#pressedItem, item);
    if (wasHandled || this.#isRefused || host.read('disabled')) return;
    const { selection } = host.parts;
    // Read before waiting for the indexes, since the mode for adding to the selection may change
    // meanwhile.
    const options = { event, isAdded: this.#isAdding(event) };
    // A header gives only the key of its own axis, so a row header is looked up with a row key and
    // no column key.
    const keys = 'cell' in item ? item.cell : { [indexAxisOf(item.header.axis)]: item.header.key };
    const { row, column } = (await findIndexes(host, keys)) ?? {};
    if (row !== undefined && column !== undefined) selection.select({ row, column }, options);
    else if (row !== undefined && 'header' in item) selection.selectAlong('row', row, row, options);
  }

  #clickHeader(event: MouseEvent): void {
    const { host, sorting, active } = this;
    const { target } = event;
    const header = host.headers.containing(target);
    // A click on a header's edge belongs to resizing, so it neither selects nor sorts.
    if (!header || !(target instanceof Element) || host.parts.resize.isOnEdge(event)) return;
    if (target.closest(`.${gridClass.disclosureIcon}`)) {
      sorting.toggleGroup(header);
      return;
    }
    if (target.closest(`.${gridClass.sortIcon}`)) {
      sorting.toggle(header, event);
      return;
    }
    const isAccepted = this.#selectHeader(event, header);
    if (host.parts.selection.unit === 'none') sorting.toggle(header, event);
    else if (!isAccepted) active.focus();
  }

  /** Returns false if a listener refused the header. */
  #selectHeader(event: MouseEvent, header: GridHeader): boolean {
    if (this.#extendHeaders(header, event)) return true;
    const { axis, index, level, extent } = header;
    if (!this.active.goTo({ type: 'header', axis, index, level }, event)) {
      this.#dragSelection = undefined;
      return false;
    }
    const isAdded = this.#isAdding(event);
    // The end is inclusive: a header at index 4 with extent 3 selects 4 to 6.
    this.host.parts.selection.selectAlong(indexAxisOf(axis), index, index + extent - 1, { event, isAdded });
    return true;
  }

  /** Returns false if a listener refused the cell. */
  #clickCell(event: MouseEvent, place: GridPlace<number>): boolean {
    this.editing.forgetInterrupted();
    const canExtend = event.shiftKey && !this.active.isUnchosen;
    this.active.expectKeys();
    const { selection } = this.host.parts;
    // If the selection can't be extended, the click continues as one without Shift.
    if (canExtend && selection.extendTo(place, event)) return true;
    const isAdded = this.#isAdding(event);
    // Clicking a selected cell while adding takes it out of the selection.
    const isDeselected = isAdded && selection.ranges.some((range) => isInRange(place, range));
    // When a cell is deselected, the active cell doesn't change, since it belongs to the remaining selection.
    if (!isDeselected && !this.active.goTo({ type: 'cell', ...place }, event)) {
      // Otherwise, moving on with the button down would extend the selection although the pressed
      // cell was refused.
      this.#dragSelection = undefined;
      return false;
    }
    selection.select(place, { event, isAdded });
    return true;
  }

  #isAdding(event: MouseEvent): boolean {
    return isMetaKeyPressed(event) || this.host.parts.selection.isDiscontiguous;
  }

  async #edit(event: MouseEvent): Promise<void> {
    const { editing, host } = this;
    // A double click that the resizing handles must not open the cell beneath it.
    if (host.parts.resize.fit(event)) return;
    const cell = host.cells.containing(event.target);
    if (!cell || !editing.canEdit || editing.cell) return;
    event.preventDefault();
    // The cell becomes active before it is edited, and a refusal leaves it closed.
    if (!this.active.goTo({ type: 'cell', ...placeOf(cell) }, event)) return;
    if (!editing.isEditable) editing.setEditable(true, event);
    // The user may type before the field is open.
    await this.input.waitFor(editing.begin(event));
  }
}

/** Whether the target is a header's icon that sorts, expands or collapses. */
const isOnIcon = (target: EventTarget | null): boolean =>
  target instanceof Element && target.closest(`.${gridClass.sortIcon}, .${gridClass.disclosureIcon}`) !== null;

/** Identifies a cell or header by its keys, since it may move or be drawn again. */
const keysOf = (item: GridCell | GridHeader): ItemKeys =>
  'keys' in item ? { cell: item.keys } : { header: { axis: item.axis, level: item.level, key: item.key } };

/**
 * Drops everything but the indexes, so that spreading the result next to `type` brings in no other
 * properties of the cell.
 */
const placeOf = ({ row, column }: GridPlace<number>): GridPlace<number> => ({ row, column });

/**
 * The part of a header that a range needs, so that the active header's position can be used even
 * if no drawn header is found for it.
 */
type Span = Pick<GridHeader, 'axis' | 'index' | 'extent'>;

/**
 * Works in either direction and includes both ends completely. From index 5 with extent 2 to index
 * 2 with extent 1, the lines are 2 to max(7, 3) - 1 = 6. The axis comes from `from`, so both must
 * run along the same one.
 */
const linesBetween = (from: Span, to: Span): CellRange =>
  wholeLines(
    indexAxisOf(from.axis),
    Math.min(from.index, to.index),
    Math.max(from.index + from.extent, to.index + to.extent) - 1,
  );
