import { Logger } from '../../../kernel/logger.ts';
import type { GridAxis, GridPlace } from '../../../providers/gridContract.ts';
import type { CellRange } from '../cellRanges.ts';
import type { GridHost } from '../host.ts';
import { fetchBlock } from '../scrolling/fetches.ts';

const axes = ['row', 'column'] as const;

/** Stores the keys of rows and columns at the corners of the selection, even when they are no longer drawn. */
export class CornerKeys {
  #keys: Readonly<Record<GridAxis, ReadonlyMap<number, unknown>>> = { row: new Map(), column: new Map() };

  constructor(private readonly host: GridHost) {}

  /** Returns the key of a row or column. Null if there is no key, or if it's unknown. */
  at(axis: GridAxis, index: number): unknown {
    return this.#find(axis, index) ?? null;
  }

  /** Stores the keys of the corners of these ranges, and forgets all others. Returns false if any are missing. */
  keep(ranges: readonly CellRange[]): boolean {
    const indexesOn = (axis: GridAxis) =>
      new Set(ranges.flatMap(({ start, end }) => [start[axis], end[axis]]).filter(Number.isFinite));
    const keysOn = (axis: GridAxis) => new Map([...indexesOn(axis)].map((index) => [index, this.#find(axis, index)]));
    this.#keys = { row: keysOn('row'), column: keysOn('column') };
    return this.#findMissing('row').length === 0 && this.#findMissing('column').length === 0;
  }

  /** Called when rows or columns were inserted or, if `by` is negative, removed. */
  shift(axis: GridAxis, at: number, by: number): void {
    const moved = [...this.#keys[axis]].flatMap(([index, key]): readonly (readonly [number, unknown])[] => {
      if (index < at) return [[index, key]];
      return by < 0 && index < at - by ? [] : [[index + by, key]];
    });
    this.#keys = { ...this.#keys, [axis]: new Map(moved) };
  }

  /** Stores the key of an inserted row or column, which isn't drawn yet. */
  add(axis: GridAxis, index: number, key: unknown): void {
    this.#keys = { ...this.#keys, [axis]: new Map([...this.#keys[axis], [index, key]]) };
  }

  /** Called when any row or column may have moved. */
  forget(): void {
    this.#keys = { row: new Map(), column: new Map() };
  }

  /** Fetches the missing keys. */
  async fetch(): Promise<void> {
    const { source, windows, tasks } = this.host;
    if (!source) return;
    const keys = this.#keys;
    const places = axes.flatMap((axis) =>
      this.#findMissing(axis).map((index) => ({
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
      const found = await tasks.run('fetching keys of the selection', () => Promise.all(places.map(fetchKey)));
      if (keys !== this.#keys) return;
      const keysOn = (axis: GridAxis) =>
        new Map([...keys[axis], ...found.filter(([on]) => on === axis).map(([, ...entry]) => entry)]);
      this.#keys = { row: keysOn('row'), column: keysOn('column') };
    } catch (reason) {
      Logger.error('Failed to load the keys of selected rows:', reason);
    }
  }

  #findMissing(axis: GridAxis): readonly number[] {
    return [...this.#keys[axis]].filter(([, key]) => key === undefined).map(([index]) => index);
  }

  #find(axis: GridAxis, index: number): unknown {
    const { cells, headers, windows } = this.host;
    const crossAxisWindow = windows[axis === 'row' ? 'column' : 'row'];
    for (let at = crossAxisWindow.first; at < crossAxisWindow.end; at++) {
      const cell = axis === 'row' ? cells.at(index, at) : cells.at(at, index);
      // A merged cell has the key of the first row that it covers.
      if (cell?.[axis] === index) return cell.keys[axis];
    }
    return headers.at(axis, index)?.key ?? this.#keys[axis].get(index);
  }
}
