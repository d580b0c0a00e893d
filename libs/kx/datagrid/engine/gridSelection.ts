import { isMetaKeyPressed } from '../../kernel/dom/domUtils.ts';
import { compareValues } from '../../kernel/equality.ts';
import { equals } from '../../kernel/keyUtils.ts';
import type { GridAxis, GridPlace } from '../../providers/gridContract.ts';
import { KeyMap } from '../../providers/keys/keyMap.ts';
import type { GridSelectionRange } from '../gridOptions.ts';
import {
  type CellRange,
  countCells,
  covers,
  everything,
  isAnchoredAt,
  isBetween,
  isInRange,
  isSameRange,
  isWholeAlong,
  joinRows,
  overlap,
  rangeBetween,
  shiftRange,
  subtract,
  wholeLines,
  withLine,
} from './cellRanges.ts';
import type { Shift } from './changes.ts';
import type { GridHost } from './host.ts';
import type { ActiveItem, SelectionPart } from './parts.ts';
import { areaOf, growAroundCells } from './selection/areas.ts';
import { CornerHandles } from './selection/cornerHandles.ts';
import { CornerKeys } from './selection/cornerKeys.ts';
import { extendByStep, keepWhole, oppositeCorner } from './selection/extension.ts';
import { markHeaders } from './selection/headerMarks.ts';
import { SelectionOutlines } from './selection/outlines.ts';
import { describeByKeys, writeRange } from './selection/rangeOption.ts';
import { WantedRanges } from './selection/wantedRanges.ts';
import { type GridCell, indexAxisOf } from './types.ts';
import './selection/selection.css';

const selectedClass = 'kx-selected';

interface SelectOptions {
  readonly event?: Event;
  readonly isAdded?: boolean;
}

interface RemovedLine {
  readonly axis: GridAxis;
  readonly key: unknown;
  readonly range: CellRange;
  /** Describes the selected part of a row that still exists. Undefined for others. */
  readonly hidden: GridSelectionRange | undefined;
}

/**
 * Deselection in progress. Contains the previous ranges, since the deselected part can grow and shrink while the user
 * drags.
 */
interface Removal {
  readonly anchor: GridPlace<number>;
  readonly ranges: readonly CellRange[];
}

/** Manages the ranges of selected cells or rows, both on the screen and in the options. */
export class GridSelection implements SelectionPart {
  frontier: GridPlace<number> | undefined;
  isDiscontiguous = false;
  #ranges: readonly CellRange[] = [];
  /** Last value of `selection` that the grid itself wrote, to recognize changes by the application. */
  #lastWritten: unknown;
  #removal: Removal | undefined;
  /** Selected rows and columns that were removed, and may be inserted elsewhere by the same change. */
  #removedLines: RemovedLine[] = [];
  /** True if selected ranges were shifted since `endShift` was last called. */
  #isShifted = false;
  /** True until all ranges that were selected before a redraw are found again, or turn out to be removed. */
  #isRestoring = false;
  /**
   * The ranges of each row before a redraw, by the row's key. Rows that the user selected one by one must stay separate
   * ranges. Otherwise, rows that are inserted between them later would be selected, too.
   */
  #formerRanges = new KeyMap<unknown, readonly CellRange[]>();
  readonly #outlines: SelectionOutlines;
  readonly #handles: CornerHandles;
  readonly #keys: CornerKeys;
  readonly #requestedRanges: WantedRanges;

  constructor(private readonly host: GridHost) {
    this.#outlines = new SelectionOutlines(host);
    this.#handles = new CornerHandles(host, (anchor, to, event) => this.#moveCorner(anchor, to, event));
    this.#keys = new CornerKeys(host);
    this.#requestedRanges = new WantedRanges(host, (ranges) => this.#addFound(ranges));
  }

  get ranges(): readonly CellRange[] {
    return this.#ranges;
  }

  get unit(): 'none' | 'cell' | 'row' {
    const { cell, row } = this.host.read('selectionMode') ?? {};
    if (row && row !== 'none') return 'row';
    return cell && cell !== 'none' ? 'cell' : 'none';
  }

  get isMultiple(): boolean {
    const { unit } = this;
    return unit !== 'none' && this.host.read('selectionMode')?.[unit] === 'multiple';
  }

  attach(ended: AbortSignal): void {
    this.#handles.attach(ended);
  }

  rememberRows({ isOtherData = false } = {}): void {
    const selection = this.host.read('selection') ?? [];
    this.#requestedRanges.invalidate();
    if (this.host.cells.size === 0) return;
    this.frontier = undefined;
    this.#removal = undefined;
    // If the application has set `selection` together with new data, it refers to the new rows.
    if (isOtherData && selection !== this.#lastWritten) this.#requestedRanges.expect(selection);
    else if (this.#ranges.length > 0) {
      if (!this.#isRestoring) this.#formerRanges = new KeyMap();
      this.#requestedRanges.findAgain(this.#ranges.flatMap((range) => this.#describeByKeys(range)));
      this.#isRestoring = true;
    }
    this.#ranges = [];
    this.#keys.forget();
  }

  /** Returns a range for each row, since the rows of a range may no longer follow each other. */
  #describeByKeys(whole: CellRange): readonly GridSelectionRange[] {
    const { start, end } = whole;
    const describe = (first: number, last: number): GridSelectionRange => {
      for (const row of new Set([first, last])) {
        const key = this.#keys.at('row', row);
        this.#formerRanges.set(key, [...(this.#formerRanges.get(key) ?? []), whole]);
      }
      const range = { start: { ...start, row: first }, end: { ...end, row: last } };
      return describeByKeys(range, (axis, index) => this.#keys.at(axis, index));
    };
    const { row } = this.host.windows;
    const isDrawn = row.has(start.row) && row.has(end.row);
    if (!isDrawn) return [describe(start.row, end.row)];
    return Array.from({ length: end.row - start.row + 1 }, (_each, at) => describe(start.row + at, start.row + at));
  }

  #addFound(ranges: readonly CellRange[]): void {
    const formerRanges = (row: number) => this.#formerRanges.get(this.#keys.at('row', row)) ?? [];
    const belongTogether = (row: number, next: number) =>
      formerRanges(row).some((range) => formerRanges(next).includes(range));
    // A hidden row may have returned to the middle of a selected range.
    const isNew = (range: CellRange) => !this.#ranges.some((each) => covers(each, range));
    this.#ranges = this.#isRestoring
      ? joinRows([...this.#ranges, ...ranges.filter(isNew)], belongTogether)
      : [...this.#ranges, ...ranges];
    this.#draw();
    if (!this.#isRestoring) return;
    this.#isRestoring = this.#requestedRanges.missing.length > 0;
    this.#reportSelection(undefined);
  }

  placed(): void {
    this.#showFrames();
    this.#requestedRanges.resume();
  }

  connect(resources: AbortSignal): void {
    const release = () => {
      this.#removal = undefined;
    };
    window.addEventListener('pointerup', release, { signal: resources });
    window.addEventListener('pointercancel', release, { signal: resources });
    resources.addEventListener('abort', () => this.#handles.stop());
    this.applySelection();
  }

  /** Applies the option `selection` after the application has changed it. */
  applySelection(): void {
    const selection = this.host.read('selection') ?? [];
    if (selection === this.#lastWritten) return;
    this.frontier = undefined;
    this.#removal = undefined;
    this.#isRestoring = false;
    this.#ranges = this.#requestedRanges.read(selection);
    this.#draw();
  }

  /** Replaces the selection, including selected rows on other pages and in closed groups. */
  set(ranges: readonly CellRange[], event?: Event): void {
    this.#isRestoring = false;
    const isRequested = this.#requestedRanges.forget();
    this.#setRanges(ranges, event, isRequested);
  }

  #setRanges(ranges: readonly CellRange[], event: Event | undefined, isNew = false): void {
    const isSame =
      !isNew &&
      ranges.length === this.#ranges.length &&
      ranges.every((each, at) => isSameRange(each, this.#ranges[at] ?? each));
    this.#removal = undefined;
    if (!isSame) this.#ranges = ranges;
    this.#draw();
    if (!isSame) this.#reportSelection(event);
  }

  describe(range: CellRange): GridSelectionRange {
    return writeRange(range, (axis, index) => this.#keys.at(axis, index), this.unit === 'row' ? 'row' : 'cell');
  }

  /**
   * Writes the option immediately, since the user's next action applies to this selection. Writes it again when the
   * keys of corners that aren't drawn have arrived: applications that store a selection need them.
   */
  #reportSelection(event: Event | undefined): void {
    const ranges = this.#ranges;
    const write = () => {
      if (ranges !== this.#ranges) return;
      const selection = [...this.#requestedRanges.missing, ...ranges.map((range) => this.describe(range))];
      if (compareValues(selection, this.host.read('selection'))) return;
      this.#lastWritten = selection;
      this.host.write({ selection }, { event, writesBack: true });
    };
    const hasAllKeys = this.#keys.keep(ranges);
    write();
    if (!hasAllKeys) void this.#keys.fetch().then(write);
  }

  #draw(): void {
    this.show(this.host.cells.all());
    this.#showFrames();
  }

  #showFrames(): void {
    this.#outlines.show(this.#ranges);
    this.#handles.show(this.isMultiple ? this.#ranges.at(-1) : undefined);
  }

  select(place: GridPlace<number>, { event, isAdded = false }: SelectOptions = {}): void {
    if (this.unit === 'none') return;
    const range = this.#widen(rangeBetween(place, place));
    if (isAdded && this.#ranges.some((each) => isInRange(range.start, each))) {
      const removal = { anchor: place, ranges: this.#ranges };
      this.#remove(range, event);
      // Only a press can continue as a drag.
      if (event?.type === 'pointerdown') this.#removal = removal;
    } else if (isAdded && this.isMultiple) this.#setRanges([...this.#ranges, range], event);
    else this.set([range], event);
  }

  followKeys(place: GridPlace<number> | undefined, before: ActiveItem | undefined, event?: Event): void {
    if (this.unit === 'none') return;
    const rangeOf = (cell: GridPlace<number>) => this.#widen(rangeBetween(cell, cell));
    const last = this.#ranges.at(-1);
    // Deselects a cell that the user has only passed through. Ranges that were extended from a cell stay selected.
    const hasOnlyPassed = before?.type === 'cell' && last !== undefined && isSameRange(last, rangeOf(before));
    const keptRanges = this.isDiscontiguous ? this.#ranges.slice(0, hasOnlyPassed ? -1 : undefined) : [];
    this.set(place ? [...keptRanges, rangeOf(place)] : keptRanges, event);
  }

  extendTo(place: GridPlace<number>, event?: Event): boolean {
    const anchor = this.#anchor;
    if (!anchor || !this.isMultiple) return false;
    this.#extend(anchor, this.#widen(rangeBetween(anchor, place)), place, event);
    return true;
  }

  extendBy(axis: GridAxis, step: 1 | -1, counts: GridPlace<number>, event?: Event): GridPlace<number> | undefined {
    const anchor = this.#anchor;
    if (!anchor || !this.isMultiple) return undefined;
    const widen = (range: CellRange) => this.#widen(range);
    const selected = this.#removal ? undefined : this.#extendedFrom(anchor);
    const frontier = this.frontier ?? (selected ? oppositeCorner(selected, anchor) : anchor);
    const range = selected ?? widen(rangeBetween(anchor, frontier));
    const extended = extendByStep({ anchor, frontier, range }, axis, step, { counts, widen });
    if (extended) this.#extend(anchor, extended.range, extended.frontier, event);
    return extended?.frontier;
  }

  /**
   * Cell from which the selection is extended. Undefined if a label is active, or a header that selects other cells.
   */
  get #anchor(): GridPlace<number> | undefined {
    const { current } = this.host.parts.active;
    const isRowHeader = current?.type === 'header' && this.unit === 'row' && indexAxisOf(current.axis) === 'row';
    if (isRowHeader && !this.#removal) return { row: current.index, column: 0 };
    return this.#removal?.anchor ?? (current?.type === 'cell' ? current : undefined);
  }

  #extendedFrom(anchor: GridPlace<number>): CellRange | undefined {
    const cell = this.#widen(rangeBetween(anchor, anchor));
    return this.#ranges.findLast((each) => isAnchoredAt(each, cell));
  }

  #extend(anchor: GridPlace<number>, range: CellRange, frontier: GridPlace<number>, event: Event | undefined): void {
    const before = this.frontier ?? anchor;
    const removal = this.#removal ?? this.#beginRemoval(event);
    if (removal) {
      this.#remove(range, event, removal.ranges);
      this.#removal = removal;
    } else {
      const extended = this.#extendedFrom(anchor);
      if (this.#replacesOthers(event)) this.set([range], event);
      else this.#setRanges([...this.#ranges.filter((each) => each !== extended), range], event);
      this.#announceCount();
    }
    this.frontier = { row: frontier.row, column: frontier.column };
    // Screen readers announce the moving corner.
    const { active, texts } = this.host.parts;
    texts.describeActive({ type: 'cell', ...this.frontier }, { type: 'cell', ...before });
    active.show();
  }

  selectAlong(axis: GridAxis, first: number, last: number, { event, isAdded = false }: SelectOptions = {}): void {
    if (this.unit === 'none') return;
    const isRows = this.unit === 'row';
    if ((isRows && axis === 'column') || !(this.isMultiple || (isRows && first === last))) {
      // Clears the selection, since the user has moved to a header that can't be selected.
      if (event instanceof MouseEvent && !event.shiftKey) this.set([], event);
      return;
    }
    this.#resetExtension();
    const range = wholeLines(axis, first, last);
    const isSelected = this.#ranges.some((each) => covers(each, range));
    // Selecting the same rows or columns again deselects them, since keyboard users have no other way to do that.
    if (isSelected && (isAdded || event instanceof KeyboardEvent))
      this.#remove(keepWhole(this.#widen(range), range), event);
    else {
      if (isAdded) this.#setRanges([...this.#ranges, range], event);
      else this.set([range], event);
      const isRow = axis === 'row';
      this.host.parts.texts.announce(isRow ? 'accessibleRowSelected' : 'accessibleColumnSelected', {
        [axis]: first + 1,
      });
    }
  }

  selectAll(event?: Event): void {
    if (!this.isMultiple) return;
    this.#resetExtension();
    this.set([everything], event);
    this.#announceCount();
  }

  /** Makes the next extension begin at the active cell or header. */
  #resetExtension(): void {
    this.frontier = undefined;
    this.host.parts.active.show();
  }

  clear(event?: Event): void {
    this.frontier = undefined;
    this.set([], event);
  }

  shift({ axis, at, by, key, isTransient }: Shift): void {
    const { frontier } = this;
    this.frontier = frontier && shiftRange(rangeBetween(frontier, frontier), axis, at, by)?.start;
    this.#requestedRanges.invalidate();
    this.#handles.shift(axis, at, by);
    this.#keys.shift(axis, at, by);
    const hasKey = key !== undefined && key !== null;
    if (by < 0 && hasKey) {
      const line = this.#ranges.filter((range) => !isWholeAlong(range, axis) && isBetween(at, axis, range));
      const describe = (range: CellRange) =>
        describeByKeys(withLine(range, axis, at), (on, index) => (on === axis ? key : this.#keys.at(on, index)));
      for (const range of line)
        this.#removedLines.push({ axis, key, range, hidden: isTransient ? describe(range) : undefined });
    }
    const shifted = this.#ranges.flatMap((range) => shiftRange(range, axis, at, by) ?? []);
    // Rows that arrive between selected ones don't get selected, unless the user has selected everything below.
    const isKeptApart = by > 0 && axis === 'row' && this.unit === 'row';
    const newLines = wholeLines(axis, at, at + by - 1);
    const moved = shifted.flatMap((range) =>
      isKeptApart && Number.isFinite(range.end.row) ? subtract(range, newLines) : range,
    );
    const returned = by > 0 && hasKey ? this.#removedLines.filter((each) => equals(each.key, key)) : [];
    this.#removedLines = this.#removedLines.filter((each) => !returned.includes(each));
    const isSelected = moved.some((range) => isBetween(at, axis, range));
    const added = isSelected ? [] : returned.map(({ range }) => withLine(range, axis, at));
    if (added.length > 0) this.#keys.add(axis, at, key);
    this.#isShifted ||= this.#ranges.length > 0;
    this.#ranges = [...added, ...moved];
  }

  /** Reports the selection only now, because a row that moves is removed first. */
  endShift(): void {
    const hidden = this.#removedLines.flatMap((each) => each.hidden ?? []);
    this.#removedLines = [];
    if (hidden.length > 0) {
      if (!this.#isRestoring) this.#formerRanges = new KeyMap();
      this.#isRestoring = true;
      this.#requestedRanges.hide(hidden);
    }
    if (!this.#isShifted) return;
    this.#isShifted = false;
    this.#removal = undefined;
    this.#draw();
    this.#reportSelection(undefined);
  }

  show(cells: Iterable<GridCell>): void {
    for (const cell of cells) {
      const { element } = cell;
      const isSelected = this.#ranges.some((range) => overlap(range, areaOf(cell)));
      if (element.classList.contains(selectedClass) !== isSelected) element.classList.toggle(selectedClass, isSelected);
    }
    markHeaders(this.host, this.#ranges);
    this.host.parts.transfer.updateFillHandle();
  }

  #remove(range: CellRange, event: Event | undefined, from = this.#ranges): void {
    this.#setRanges(
      from.flatMap((each) => subtract(each, range)),
      event,
    );
    this.#announceCount();
  }

  /** While the user adds separate ranges, extending the selection from a cell in an earlier range deselects cells. */
  #beginRemoval(event: Event | undefined): Removal | undefined {
    const { current } = this.host.parts.active;
    if (!this.isDiscontiguous || current?.type !== 'cell' || !(event instanceof KeyboardEvent)) return undefined;
    const isInside = this.#ranges.slice(0, -1).some((each) => isInRange(current, each));
    return isInside ? { anchor: current, ranges: this.#ranges } : undefined;
  }

  /** Whether the extended range replaces all others, as with the Shift key alone. */
  #replacesOthers(event: Event | undefined): boolean {
    const isShift = (event instanceof MouseEvent || event instanceof KeyboardEvent) && event.shiftKey;
    return isShift && !this.isDiscontiguous && !isMetaKeyPressed(event);
  }

  /** Moves a corner of the last range. */
  #moveCorner(anchor: GridPlace<number>, to: GridPlace<number>, event: Event): void {
    const last = this.#ranges.at(-1);
    if (!last) return;
    this.#setRanges([...this.#ranges.slice(0, -1), keepWhole(this.#widen(rangeBetween(anchor, to)), last)], event);
    this.#announceCount();
  }

  #announceCount(): void {
    const { windows, parts } = this.host;
    const countOf = ({ count, end }: typeof windows.row) => (count < 0 ? end : count);
    const num = countCells(this.#ranges, { row: countOf(windows.row), column: countOf(windows.column) });
    parts.texts.announce('accessibleMultiCellSelected', { num });
  }

  /** Extends a range to contain whole merged cells and, if the user selects rows, whole rows. */
  #widen(range: CellRange): CellRange {
    const { start, end } = growAroundCells(range, this.host.cells);
    if (this.unit !== 'row') return { start, end };
    return { start: { ...start, column: 0 }, end: { ...end, column: Number.POSITIVE_INFINITY } };
  }
}
