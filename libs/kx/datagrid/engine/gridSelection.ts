import { isMetaKeyPressed } from '../../kernel/dom/domUtils.ts';
import { equals } from '../../kernel/keyUtils.ts';
import type { GridAxis, GridPlace } from '../../providers/older/gridContract.ts';
import type { GridSelectionRange } from '../options.ts';
import {
  type CellRange,
  countCells,
  covers,
  everything,
  isAnchoredAt,
  isInRange,
  isSameRange,
  rangeBetween,
  shiftRange,
  subtract,
  wholeLines,
} from './cellRanges.ts';
import type { GridHost } from './host.ts';
import type { ActiveThing, SelectionPart } from './parts.ts';
import { markHeaders } from './selection/headerMarks.ts';
import { SelectionOutlines } from './selection/outlines.ts';
import { TouchHandles } from './selection/touchHandles.ts';
import type { GridCell } from './types.ts';
import './selection/selection.css';

const selectedClass = 'kx-selected';

interface SelectOptions {
  readonly event?: Event;
  readonly isAdded?: boolean;
}

/** What the user takes out of the selection. It grows and shrinks as they drag, so what was selected before is kept. */
interface Removal {
  readonly anchor: GridPlace<number>;
  readonly ranges: readonly CellRange[];
}

/** In options, -1 stands for the last row or column. */
const toOption = (index: number) => (index === Number.POSITIVE_INFINITY ? -1 : index);
const fromOption = (index: number | null | undefined, otherwise: number) =>
  index === -1 ? Number.POSITIVE_INFINITY : (index ?? otherwise);

/** Which cells or rows are selected, as ranges: on the page and in the options. */
export class GridSelection implements SelectionPart {
  frontier: GridPlace<number> | undefined;
  isDiscontiguous = false;
  #ranges: readonly CellRange[] = [];
  /** What the grid told last, which is no wish of the page. */
  #told: unknown;
  #removal: Removal | undefined;
  readonly #outlines: SelectionOutlines;
  readonly #handles: TouchHandles;

  constructor(private readonly host: GridHost) {
    this.#outlines = new SelectionOutlines(host);
    this.#handles = new TouchHandles(host, (anchor, to, event) => this.#stretch(anchor, to, event));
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
    const release = () => {
      this.#removal = undefined;
    };
    window.addEventListener('pointerup', release, { signal: ended });
    window.addEventListener('pointercancel', release, { signal: ended });
  }

  placed(): void {
    this.#outlines.show(this.#ranges);
    this.#handles.show(this.isMultiple ? this.#ranges.at(-1) : undefined);
  }

  connect(): void {
    this.follow();
  }

  /** Takes over the option that the page wrote. */
  follow(): void {
    const selection = this.host.read('selection') ?? [];
    if (selection === this.#told) return;
    this.#ranges = selection.map((range) => this.#fromOption(range));
    this.show(this.host.cells.all());
    this.placed();
  }

  set(ranges: readonly CellRange[], event?: Event): void {
    const isSame =
      ranges.length === this.#ranges.length && ranges.every((each, at) => isSameRange(each, this.#ranges[at] ?? each));
    this.#ranges = ranges;
    this.#removal = undefined;
    this.show(this.host.cells.all());
    this.placed();
    if (isSame) return;
    const selection = ranges.map((range) => this.#toOption(range));
    this.#told = selection;
    this.host.write({ selection }, { event, isTold: true });
  }

  select(place: GridPlace<number>, { event, isAdded = false }: SelectOptions = {}): void {
    if (this.unit === 'none') return;
    const range = this.#widen(rangeBetween(place, place));
    if (!isAdded || !this.isMultiple) this.set([range], event);
    else if (this.#ranges.some((each) => isInRange(range.start, each))) {
      const removal = { anchor: place, ranges: this.#ranges };
      this.#remove(range, event);
      // Only a press can go on as a drag.
      if (event?.type === 'pointerdown') this.#removal = removal;
    } else this.set([...this.#ranges, range], event);
  }

  followKeys(place: GridPlace<number>, before: ActiveThing | undefined, event?: Event): void {
    if (this.unit === 'none') return;
    const rangeOf = (cell: GridPlace<number>) => this.#widen(rangeBetween(cell, cell));
    const last = this.#ranges.at(-1);
    // A cell that the user only passed is no longer selected. What they extended from one stays.
    const isPassed = before?.type === 'cell' && last !== undefined && isSameRange(last, rangeOf(before));
    const kept = this.isDiscontiguous ? this.#ranges.slice(0, isPassed ? -1 : undefined) : [];
    this.set([...kept, rangeOf(place)], event);
  }

  extendTo(place: GridPlace<number>, event?: Event): void {
    if (this.unit === 'none') return;
    const { current } = this.host.parts.active;
    const removal = this.#removal ?? this.#beginRemoval(event);
    if (removal) {
      const hole = this.#widen(rangeBetween(removal.anchor, place));
      this.set(
        removal.ranges.flatMap((each) => subtract(each, hole)),
        event,
      );
      this.#removal = removal;
      return;
    }
    if (current?.type !== 'cell') return;
    const from = this.isMultiple ? current : place;
    const anchor = this.#widen(rangeBetween(current, current));
    const extended = this.#ranges.findLast((each) => isAnchoredAt(each, anchor));
    const kept = this.#isAlone(event) ? [] : this.#ranges.filter((each) => each !== extended);
    this.set([...kept, this.#widen(rangeBetween(from, place))], event);
    this.#announceCount();
  }

  selectAlong(axis: GridAxis, first: number, last: number, { event, isAdded = false }: SelectOptions = {}): void {
    if (!this.isMultiple && !(this.unit === 'row' && axis === 'row' && first === last)) return;
    if (this.unit === 'row' && axis === 'column') return;
    const range = wholeLines(axis, first, last);
    const isSelected = this.#ranges.some((each) => covers(each, range));
    // Keys have no other way to take it back.
    const isTakenBack = event instanceof KeyboardEvent && this.#ranges.length === 1;
    if (isSelected && (isAdded || isTakenBack)) this.#remove(range, event);
    else {
      this.set(isAdded ? [...this.#ranges, range] : [range], event);
      const isRow = axis === 'row';
      this.host.parts.texts.announce(isRow ? 'accessibleRowSelected' : 'accessibleColumnSelected', {
        [axis]: first + 1,
      });
    }
  }

  selectAll(event?: Event): void {
    if (this.isMultiple) this.set([everything], event);
  }

  clear(event?: Event): void {
    if (this.#ranges.length > 0) this.set([], event);
  }

  shift(axis: GridAxis, at: number, by: number): void {
    this.set(this.#ranges.flatMap((range) => shiftRange(range, axis, at, by) ?? []));
  }

  show(cells: Iterable<GridCell>): void {
    for (const { element, row, column } of cells) {
      const isSelected = this.#ranges.some((range) => isInRange({ row, column }, range));
      if (element.classList.contains(selectedClass) !== isSelected) element.classList.toggle(selectedClass, isSelected);
    }
    markHeaders(this.host, this.#ranges);
    this.host.parts.transfer.follow();
  }

  #remove(range: CellRange, event?: Event): void {
    this.set(
      this.#ranges.flatMap((each) => subtract(each, range)),
      event,
    );
  }

  /** In a grid that adds each place to the others, a range from inside an earlier one takes its cells out. */
  #beginRemoval(event: Event | undefined): Removal | undefined {
    const { current } = this.host.parts.active;
    if (!this.isDiscontiguous || current?.type !== 'cell' || !(event instanceof KeyboardEvent)) return undefined;
    const isInside = this.#ranges.slice(0, -1).some((each) => isInRange(current, each));
    return isInside ? { anchor: current, ranges: this.#ranges } : undefined;
  }

  /** Whether the Shift key extends one range, and the others go. */
  #isAlone(event: Event | undefined): boolean {
    const isShift = (event instanceof MouseEvent || event instanceof KeyboardEvent) && event.shiftKey;
    return isShift && !this.isDiscontiguous && !isMetaKeyPressed(event);
  }

  /** Gives the last range another corner. Whole rows and columns stay whole. */
  #stretch(anchor: GridPlace<number>, to: GridPlace<number>, event: Event): void {
    const last = this.#ranges.at(-1);
    if (!last) return;
    const isWhole = (axis: GridAxis) => last.start[axis] === 0 && last.end[axis] === Number.POSITIVE_INFINITY;
    const range = this.#widen(rangeBetween(anchor, to));
    const along = (axis: GridAxis, corner: 'start' | 'end') => (isWhole(axis) ? last : range)[corner][axis];
    const corner = (name: 'start' | 'end') => ({ row: along('row', name), column: along('column', name) });
    this.set([...this.#ranges.slice(0, -1), { start: corner('start'), end: corner('end') }], event);
    this.#announceCount();
  }

  #announceCount(): void {
    const { windows, parts } = this.host;
    const countOf = ({ count, end }: typeof windows.row) => (count < 0 ? end : count);
    const num = countCells(this.#ranges, { row: countOf(windows.row), column: countOf(windows.column) });
    parts.texts.announce('accessibleMultiCellSelected', { num });
  }

  /** Grows around merged cells, and to whole rows where these are the unit. */
  #widen(range: CellRange): CellRange {
    let wide = range;
    for (let isGrown = true; isGrown; ) {
      isGrown = false;
      for (const { row, column, rowExtent, columnExtent } of this.host.cells.all()) {
        if (rowExtent === 1 && columnExtent === 1) continue;
        const cell = rangeBetween({ row, column }, { row: row + rowExtent - 1, column: column + columnExtent - 1 });
        const isTouched = subtract(cell, wide).length !== 1 || !isSameRange(subtract(cell, wide)[0] ?? cell, cell);
        if (!isTouched || covers(wide, cell)) continue;
        wide = {
          start: rangeBetween(wide.start, cell.start).start,
          end: rangeBetween(wide.end, cell.end).end,
        };
        isGrown = true;
      }
    }
    if (this.unit !== 'row') return wide;
    return { start: { ...wide.start, column: 0 }, end: { ...wide.end, column: Number.POSITIVE_INFINITY } };
  }

  #toOption({ start, end }: CellRange): GridSelectionRange {
    const last = { row: toOption(end.row), column: toOption(end.column) };
    return {
      startIndex: start,
      endIndex: last,
      startKey: this.#keysAt(start),
      endKey: this.#keysAt({ row: end.row, column: end.column }),
    };
  }

  #keysAt({ row, column }: GridPlace<number>): GridPlace<unknown> {
    const { cells, headers, windows } = this.host;
    const far = (index: number) => index === Number.POSITIVE_INFINITY;
    const [anyRow, anyColumn] = [windows.row.first, windows.column.first];
    return {
      row: far(row) ? null : (cells.at(row, anyColumn)?.keys.row ?? headers.at('row', row)?.key ?? null),
      column: far(column) ? null : (cells.at(anyRow, column)?.keys.column ?? headers.at('column', column)?.key ?? null),
    };
  }

  #fromOption({ startIndex, endIndex, startKey, endKey }: GridSelectionRange): CellRange {
    const { cells } = this.host;
    const find = (axis: GridAxis, key: unknown) => {
      if (key === undefined || key === null) return undefined;
      for (const cell of cells.all()) if (equals(cell.keys[axis], key)) return cell[axis];
      return undefined;
    };
    const at = (axis: GridAxis, index: number | null | undefined, key: unknown, otherwise: number) =>
      fromOption(index ?? find(axis, key), otherwise);
    const start = {
      row: at('row', startIndex?.row, startKey?.row, 0),
      column: at('column', startIndex?.column, startKey?.column, 0),
    };
    const last = (endIndex ?? endKey) ? everything.end : start;
    return {
      start,
      end: {
        row: at('row', endIndex?.row, endKey?.row, last.row),
        column: at('column', endIndex?.column, endKey?.column, last.column),
      },
    };
  }
}
