/*
 * Aggregates flat rows into pivot cells and reads rectangular blocks of them back. Building asks
 * the axes for the paths of a row, registers these as positions, and adds the row's values to
 * cells keyed by path. Reading turns an index into a path and the path into the same key, so both
 * directions have to use toKey in the order column, row, pages. A pivot edits the layout and then
 * builds everything again from the rows.
 */
import { isPlainRecord } from '../kernel/plainRecord.ts';
import {
  aggregate,
  type CubeAggregateValue,
  CubeAggregation,
  type CustomAggregation,
  readValue,
} from './aggregation.ts';
import { CubeAxis, type CubeLayoutEntry, toKey } from './cubeAxis.ts';

export interface CubeDataValue {
  /** Attribute to aggregate. */
  readonly attribute: string;
  readonly aggregation?: CubeAggregation;
  readonly callback?: CustomAggregation | undefined;
}

export const PivotType = { SWAP: 'swap', AFTER: 'after', BEFORE: 'before' } as const;

/** A single index, or a range that starts at an index. */
export type CubeIndex = number | { readonly start?: number; readonly count?: number };

/**
 * A missing index means position 0, and 5 becomes { start: 5, count: 1 }. An object without a
 * count also covers one position.
 */
const toRange = (index: CubeIndex | undefined) => {
  if (typeof index !== 'object') return { start: index ?? 0, count: 1 };
  return { start: index.start ?? 0, count: index.count ?? 1 };
};

type Cells = Map<string, CubeAggregateValue>;

/** Converts flat rows to a pivot table with columns, rows and any number of page axes. */
export class Cube {
  #axes: readonly CubeAxis[] = [];
  /** Cells of each page. */
  #pages = new Map<string, Cells>();
  readonly #dataValues: ReadonlyMap<string, CubeDataValue>;

  constructor(
    readonly rows: readonly unknown[] | null,
    readonly layout: CubeLayoutEntry[],
    dataValues: readonly CubeDataValue[],
  ) {
    // Entries with the same attribute collapse into one: the later settings win, at the earlier
    // place in the order. The first key matters as the fallback if no axis names a data value.
    this.#dataValues = new Map(dataValues.map((dataValue) => [dataValue.attribute, dataValue]));
    this.BuildCube();
  }

  getAxes(): readonly CubeAxis[] {
    return this.#axes;
  }

  GetAggType(dataValue: string): {
    readonly aggregation: CubeAggregation;
    readonly callback?: CustomAggregation | undefined;
  } {
    // The spread comes second, so that an aggregation of the data value replaces the sum. An
    // unknown name adds nothing and leaves the sum.
    return { aggregation: CubeAggregation.SUM, ...this.#dataValues.get(dataValue) };
  }

  BuildCube(): void {
    // There is at least a column and a row axis. A layout with only axes 0 and 3 gives max(2, 1,
    // 4) = 4 axes, of which 1 and 2 have no levels.
    const count = Math.max(2, ...this.layout.map(({ axis }) => axis + 1));
    const levelsOf = (axis: number) => this.layout.find((entry) => entry.axis === axis)?.levels ?? [];
    // Copies the levels, because pivot edits the arrays of the layout in place while older axes
    // may still be in use.
    this.#axes = Array.from({ length: count }, (_, axis) => new CubeAxis([...levelsOf(axis)]));
    this.#pages = new Map();
    const names = [...this.#dataValues.keys()];
    for (const row of this.rows ?? []) {
      const pathsByAxis = this.#axes.map((axis) => axis.getPaths(row, names));
      for (const [index, paths] of pathsByAxis.entries()) for (const path of paths) this.#axes[index]?.add(path);
      this.#store(row, pathsByAxis, names);
    }
  }

  /** Returns the data value that a path belongs to. Undefined if the axis has no level for data values. */
  #dataValueOf(axis: number, path: readonly unknown[]): string | undefined {
    // Without such a level this is -1, and path[-1] is undefined.
    const level = this.#axes[axis]?.levels.findIndex((one) => 'dataValue' in one) ?? -1;
    const value = path[level];
    return typeof value === 'string' ? value : undefined;
  }

  /**
   * Adds the row to one cell for each combination of its paths. With two data values on the
   * columns and one path on each other axis, that is 2 × 1 = 2 cells.
   */
  #store(row: unknown, pathsByAxis: readonly (readonly (readonly unknown[])[])[], names: readonly string[]): void {
    let cellPaths: readonly { readonly path: readonly string[]; readonly dataValue: string | undefined }[] = [
      { path: [], dataValue: undefined },
    ];
    for (const [axis, paths] of pathsByAxis.entries()) {
      cellPaths = cellPaths.flatMap((place) =>
        paths.map((path) => ({
          path: [...place.path, toKey(path)],
          dataValue: this.#dataValueOf(axis, path) ?? place.dataValue,
        })),
      );
    }
    // If no axis names a data value, the first one is aggregated.
    for (const { path, dataValue = names[0] } of cellPaths) {
      if (dataValue === undefined) continue;
      // The first two keys identify the cell within its page, the others the page. With only two
      // axes, all cells share one page.
      const [page, cell] = [path.slice(2).join(), path.slice(0, 2).join()];
      const cells: Cells = this.#pages.get(page) ?? new Map();
      this.#pages.set(page, cells);
      const { aggregation, callback } = this.GetAggType(dataValue);
      const incoming = isPlainRecord(row) ? row[dataValue] : undefined;
      const value = aggregate(aggregation, cells.get(cell), incoming, row, callback, this);
      if (value) cells.set(cell, value);
    }
  }

  /** Returns the values by column, then by row. A page axis without an index shows its first page. */
  getValues(indexes: readonly CubeIndex[] = []): readonly (readonly unknown[])[] {
    const [columns, rows] = [toRange(indexes[0]), toRange(indexes[1])];
    // Page axes begin at 2, so position 0 here reads indexes[2]. Only the start of a range counts,
    // as one page is shown at a time.
    const pages = this.#axes.slice(2).map((axis, position) => axis.getPath(toRange(indexes[position + 2]).start) ?? []);
    const cells = this.#pages.get(pages.map(toKey).join());
    const [columnAxis, rowAxis] = this.#axes;
    const list = ({ start, count }: { start: number; count: number }) =>
      Array.from({ length: count }, (_, index) => start + index);
    return list(columns).map((column) =>
      list(rows).map((row) => {
        const paths = [columnAxis?.getPath(column), rowAxis?.getPath(row)];
        const cell = cells?.get(paths.map((path) => toKey(path ?? [])).join());
        const dataValueOfCell = paths.map((path, axis) => path && this.#dataValueOf(axis, path)).find(Boolean);
        const dataValueOfPage = pages.map((path, axis) => this.#dataValueOf(axis + 2, path)).find(Boolean);
        const dataValue = dataValueOfCell ?? dataValueOfPage ?? this.#dataValues.keys().next().value ?? '';
        return readValue(this.GetAggType(dataValue).aggregation, cell);
      }),
    );
  }

  /** Moves a level to another position. Returns false if the level doesn't exist. */
  pivot(
    fromAxis: number,
    fromLevel: number,
    toAxis: number,
    toLevel: number,
    type: string = PivotType.BEFORE,
  ): boolean {
    // These are the arrays that the constructor received, so a pivot also changes the caller's
    // layout.
    const source = this.layout.find(({ axis }) => axis === fromAxis)?.levels;
    const moved = source?.[fromLevel];
    if (!source || !moved) return false;
    let target = this.layout.find(({ axis }) => axis === toAxis)?.levels;
    if (!target) {
      target = [];
      this.layout.push({ axis: toAxis, levels: target });
    }
    const levelAtTarget = target[toLevel];
    if (levelAtTarget && type === PivotType.SWAP) {
      source[fromLevel] = levelAtTarget;
      target[toLevel] = moved;
    } else {
      source.splice(fromLevel, 1);
      const targetIndex = type === PivotType.AFTER ? toLevel + 1 : toLevel;
      // Removing the level first shifts those after it on the same axis. In [a, b, c], moving
      // level 0 after level 1 gives targetIndex 2, reduced to 1, and the result is [b, a, c].
      const hasTargetShifted = source === target && targetIndex > fromLevel;
      target.splice(levelAtTarget ? targetIndex - Number(hasTargetShifted) : target.length, 0, moved);
    }
    this.BuildCube();
    return true;
  }
}
