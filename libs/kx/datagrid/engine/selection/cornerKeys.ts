import { Logger } from '../../../kernel/logger.ts';
import type { GridAxis, GridPlace } from '../../../providers/gridContract.ts';
import type { CellRange } from '../cellRanges.ts';
import type { GridHost } from '../host.ts';
import { fetchBlock } from '../scrolling/fetches.ts';

const axes = ['row', 'column'] as const;

/** Stores the keys of rows and columns at the corners of the selection, even when they are no longer drawn. */
export class CornerKeys {
  #known: Readonly<Record<GridAxis, ReadonlyMap<number, unknown>>> = { row: new Map(), column: new Map() };

  constructor(private readonly host: GridHost) {}

  /** Returns the key of a row or column. Null if it has none, or if it is unknown. */
  at(axis: GridAxis, index: number): unknown {
    return this.#find(axis, index) ?? null;
  }

  /** Stores the keys of the corners of these ranges, and forgets all others. Returns false if any are missing. */
  keep(ranges: readonly CellRange[]): boolean {
    const indexesOn = (axis: GridAxis) =>
      new Set(ranges.flatMap(({ start, end }) => [start[axis], end[axis]]).filter(Number.isFinite));
    const keysOn = (axis: GridAxis) => new Map([...indexesOn(axis)].map((index) => [index, this.#find(axis, index)]));
    this.#known = { row: keysOn('row'), column: keysOn('column') };
    return this.#missing('row').length === 0 && this.#missing('column').length === 0;
  }

  /** Called when rows or columns were inserted or, if `by` is negative, removed. */
  shift(axis: GridAxis, at: number, by: number): void {
    const moved = [...this.#known[axis]].flatMap(([index, key]): readonly (readonly [number, unknown])[] => {
      if (index < at) return [[index, key]];
      return by < 0 && index < at - by ? [] : [[index + by, key]];
    });
    this.#known = { ...this.#known, [axis]: new Map(moved) };
  }

  /** Fetches the missing keys. */
  async fetch(): Promise<void> {
    const { source, windows, tasks } = this.host;
    if (!source) return;
    const known = this.#known;
    const places = axes.flatMap((axis) =>
      this.#missing(axis).map((index) => ({
        row: windows.row.first,
        column: windows.column.first,
        [axis]: index,
        axis,
      })),
    );
    const fetchKey = async ({ row, column, axis }: GridPlace<number> & { readonly axis: GridAxis }) => {
      const one = { count: 1 };
      const { cells } = await fetchBlock(source, {
        rows: { axis: 'row', start: row, ...one },
        columns: { axis: 'column', start: column, ...one },
        headers: [],
      });
      return [axis, { row, column }[axis], cells.getMetadata({ row, column })?.keys[axis]] as const;
    };
    try {
      const found = await tasks.during('fetching keys of the selection', () => Promise.all(places.map(fetchKey)));
      if (known !== this.#known) return;
      const keysOn = (axis: GridAxis) =>
        new Map([...known[axis], ...found.filter(([on]) => on === axis).map(([, ...entry]) => entry)]);
      this.#known = { row: keysOn('row'), column: keysOn('column') };
    } catch (reason) {
      Logger.error('Failed to load the keys of selected rows:', reason);
    }
  }

  #missing(axis: GridAxis): readonly number[] {
    return [...this.#known[axis]].filter(([, key]) => key === undefined).map(([index]) => index);
  }

  #find(axis: GridAxis, index: number): unknown {
    const { cells, headers, windows } = this.host;
    const across = windows[axis === 'row' ? 'column' : 'row'];
    for (let at = across.first; at < across.end; at++) {
      const cell = axis === 'row' ? cells.at(index, at) : cells.at(at, index);
      // A merged cell has the key of the first row that it covers.
      if (cell?.[axis] === index) return cell.keys[axis];
    }
    return headers.at(axis, index)?.key ?? this.#known[axis].get(index);
  }
}
