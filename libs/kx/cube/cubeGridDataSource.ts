/*
 * Lets a grid show a cube through the contract for grid data. The source limits the requested
 * ranges to the positions that exist, then answers with header and cell sets that translate the
 * grid's absolute indexes into axis paths. Keys are the texts of these paths, so indexes can find
 * a position again by comparing texts. Sorting and moving are refused through the error callbacks.
 */
import {
  type CellAnswer,
  type CellSet,
  fail,
  type GridAxis,
  type GridCallbacks,
  type GridCallbackThis,
  GridDataSource,
  type GridPlace,
  type GridRange,
  type GridSort,
  type HeaderAnswer,
  type HeaderSet,
  rangeOf,
  succeed,
} from '../providers/gridContract.ts';
import type { Cube } from './cube.ts';
import { type CubeAxis, toKey } from './cubeAxis.ts';

/**
 * Only the first two axes are shown. Page axes get no index from here, so the cube uses the first
 * page of each.
 */
const axisOf = (cube: Cube, axis: GridAxis): CubeAxis | undefined => cube.getAxes()[axis === 'column' ? 0 : 1];

/** Snapshot of a block of a cube's values. */
export class CubeCellSet implements CellSet {
  readonly #values: readonly (readonly unknown[])[];

  constructor(
    readonly cube: Cube,
    readonly rows: GridRange,
    readonly columns: GridRange,
  ) {
    // Read once, so that a later pivot doesn't change these values. getValues takes the columns
    // first.
    this.#values = cube.getValues([columns, rows]);
  }

  getStart(axis: GridAxis): number {
    return axis === 'row' ? this.rows.start : this.columns.start;
  }

  getCount(axis: GridAxis): number {
    return axis === 'row' ? this.rows.count : this.columns.count;
  }

  getData({ row, column }: GridPlace<number>): unknown {
    // Indexes count from the start of the grid, the arrays from the start of the block: in a block
    // from column 20, column 23 is at 3. Places outside the block give null, like empty cells.
    return this.#values[column - this.columns.start]?.[row - this.rows.start] ?? null;
  }

  getMetadata({ row, column }: GridPlace<number>) {
    const keyOf = (axis: GridAxis, index: number) => toKey(axisOf(this.cube, axis)?.getPath(index) ?? []);
    return { keys: { row: keyOf('row', row), column: keyOf('column', column) } };
  }
}

/** Nested headers, with one level for each attribute. */
class CubeHeaderSet implements HeaderSet {
  constructor(
    readonly axis: CubeAxis,
    readonly start: number,
    readonly count: number,
  ) {}

  getStart = () => this.start;
  getCount = () => this.count;
  getLevelCount = () => this.axis.levels.length;
  #read = (index: number, level = this.axis.levels.length - 1) => this.axis.getHeader(index, level);
  getData = (index: number, level?: number) => this.#read(index, level)?.value;

  /**
   * The key contains the path down to this level. Headers with the same value below different
   * parents therefore have different keys.
   */
  getMetadata = (index: number, level = this.axis.levels.length - 1) => ({
    key: toKey(this.axis.getPath(index)?.slice(0, level + 1) ?? []),
  });

  /** Returns the number of positions that a header spans from this index on, limited to the set. */
  getExtent = (index: number, level?: number) => {
    // A header that starts at 4 and spans 6 positions ends before 10. In a set of the positions 0
    // to 7, its extent from index 5 is min(10, 8) - 5 = 3. An index without a header counts as one
    // position.
    const { start, extent } = this.#read(index, level) ?? { start: index, extent: 1 };
    return Math.min(start + extent, this.start + this.count) - index;
  };

  getDepth = () => 1;
}

/** Provides a cube as a pivot table in a grid. */
export class CubeDataGridDataSource extends GridDataSource {
  constructor(readonly cube: Cube) {
    super(cube);
  }

  getCount(axis: GridAxis): number {
    return axisOf(this.cube, axis)?.getExtent() ?? 0;
  }

  getCountPrecision(): 'exact' {
    return 'exact';
  }

  override async indexes(keys: GridPlace<unknown>): Promise<GridPlace<number>> {
    const find = (axis: GridAxis) => {
      // A null key leaves nothing to search, so its index is -1, the same as for a key that isn't
      // found. Other keys are compared with each position in turn, which takes longer on long
      // axes.
      const places = Array.from({ length: keys[axis] === null ? 0 : this.getCount(axis) }, (_each, index) => index);
      return places.findIndex((index) => toKey(axisOf(this.cube, axis)?.getPath(index) ?? []) === keys[axis]);
    };
    return { row: find('row'), column: find('column') };
  }

  /**
   * With 10 positions, a start of 8 and a count of 5 become a count of 2, and a start of 12 gives
   * 0. Without a count, the range extends to the end of the axis.
   */
  #limitToData({ axis, start = 0, count }: GridRange): GridRange {
    const remaining = Math.max(0, this.getCount(axis) - start);
    return { axis, start, count: Math.min(count ?? remaining, remaining) };
  }

  fetchHeaders(range: GridRange, callbacks: GridCallbacks<HeaderAnswer>, callbackThis?: GridCallbackThis): void {
    const axis = axisOf(this.cube, range.axis);
    const { start, count } = this.#limitToData(range);
    // An axis without levels still has one position for its totals, but no header to show there,
    // so the answer is null.
    const headers = axis && axis.levels.length > 0 ? new CubeHeaderSet(axis, start, count) : null;
    succeed(callbacks, callbackThis, headers, range, null);
  }

  fetchCells(
    ranges: readonly GridRange[],
    callbacks: GridCallbacks<CellAnswer>,
    callbackThis?: GridCallbackThis,
  ): void {
    const getFullRange = (axis: GridAxis): GridRange => ({ axis, start: 0, count: this.getCount(axis) });
    const [rows, columns] = (['row', 'column'] as const).map((axis) =>
      this.#limitToData(rangeOf(ranges, axis) ?? getFullRange(axis)),
    );
    if (rows && columns) succeed(callbacks, callbackThis, new CubeCellSet(this.cube, rows, columns), ranges);
  }

  sort(_criteria: GridSort | null, callbacks?: GridCallbacks<[]>, callbackThis?: GridCallbackThis): void {
    fail(callbacks, callbackThis, "A cube can't be sorted. It keeps the order of its rows");
  }

  move(
    _row: unknown,
    _reference: unknown,
    _position: unknown,
    callbacks?: GridCallbacks<[]>,
    callbackThis?: GridCallbackThis,
  ) {
    fail(callbacks, callbackThis, "Rows of a cube can't be moved, because each represents several records");
  }
}
