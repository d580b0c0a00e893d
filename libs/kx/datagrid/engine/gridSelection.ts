import { equals } from '../../kernel/keyUtils.ts';
import type { GridAxis, GridPlace } from '../../providers/older/gridContract.ts';
import type { GridSelectionRange } from '../options.ts';
import {
  type CellRange,
  covers,
  everything,
  isInRange,
  isSameRange,
  rangeBetween,
  shiftRange,
  subtract,
} from './cellRanges.ts';
import type { GridHost } from './host.ts';
import type { ActiveThing, SelectionPart } from './parts.ts';
import type { GridCell } from './types.ts';

const selectedClass = 'kx-selected';
const partlyClass = 'kx-datagrid-partly-selected';

interface SelectOptions {
  readonly event?: Event;
  readonly isAdded?: boolean;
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

  constructor(private readonly host: GridHost) {}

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

  connect(): void {
    this.follow();
  }

  /** Takes over the option that the page wrote. */
  follow(): void {
    const selection = this.host.read('selection') ?? [];
    if (selection === this.#told) return;
    this.#ranges = selection.map((range) => this.#fromOption(range));
    this.show(this.host.cells.all());
  }

  set(ranges: readonly CellRange[], event?: Event): void {
    const isSame =
      ranges.length === this.#ranges.length && ranges.every((each, at) => isSameRange(each, this.#ranges[at] ?? each));
    this.#ranges = ranges;
    this.show(this.host.cells.all());
    if (isSame) return;
    const selection = ranges.map((range) => this.#toOption(range));
    this.#told = selection;
    this.host.write({ selection }, { event, isTold: true });
  }

  select(place: GridPlace<number>, { event, isAdded = false }: SelectOptions = {}): void {
    if (this.unit === 'none') return;
    const range = this.#widen(rangeBetween(place, place));
    if (!isAdded || !this.isMultiple) this.set([range], event);
    else if (this.#ranges.some((each) => isInRange(range.start, each))) this.#remove(range, event);
    else this.set([...this.#ranges, range], event);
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
    const { current } = this.host.parts.active;
    if (current?.type !== 'cell' || this.unit === 'none') return;
    const from = this.isMultiple ? current : place;
    this.set([...this.#ranges.slice(0, -1), this.#widen(rangeBetween(from, place))], event);
  }

  selectAlong(axis: GridAxis, first: number, last: number, { event, isAdded = false }: SelectOptions = {}): void {
    if (!this.isMultiple && !(this.unit === 'row' && axis === 'row' && first === last)) return;
    if (this.unit === 'row' && axis === 'column') return;
    const range: CellRange = {
      start: { ...everything.start, [axis]: first },
      end: { ...everything.end, [axis]: last },
    };
    const isSelected = this.#ranges.some((each) => covers(each, range));
    if (isSelected && (isAdded || this.#ranges.length === 1)) this.#remove(range, event);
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
    this.#showHeaders();
    this.host.parts.transfer.follow();
  }

  #remove(range: CellRange, event?: Event): void {
    this.set(
      this.#ranges.flatMap((each) => subtract(each, range)),
      event,
    );
  }

  #showHeaders(): void {
    const { headers } = this.host;
    for (const axis of ['row', 'column', 'rowEnd', 'columnEnd'] as const) {
      const along = axis.startsWith('row') ? 'row' : 'column';
      const across = along === 'row' ? 'column' : 'row';
      for (const { element, index, extent } of headers.of(axis)) {
        const touched = this.#ranges.filter(({ start, end }) => start[along] < index + extent && end[along] >= index);
        const isWhole = touched.some(
          ({ start, end }) =>
            start[along] <= index &&
            end[along] >= index + extent - 1 &&
            start[across] === 0 &&
            end[across] === Number.POSITIVE_INFINITY,
        );
        element.classList.toggle(selectedClass, isWhole);
        element.classList.toggle(partlyClass, !isWhole && touched.length > 0);
      }
    }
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
