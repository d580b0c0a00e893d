import { equals } from '../../../kernel/keyUtils.ts';
import type { GridAxis } from '../../../providers/gridContract.ts';
import type { GridSelectionRange } from '../../gridOptions.ts';
import { findDrawnIndex, findIndexes, isSet, stillExists } from '../active/findByKeys.ts';
import type { CellRange } from '../cellRanges.ts';
import type { GridHost } from '../host.ts';
import { readRange } from './rangeOption.ts';

interface KnownPlace {
  readonly axis: GridAxis;
  readonly key: unknown;
  readonly index: number;
}

/**
 * Finds the ranges that the application has selected, and those that the user had selected before all rows were fetched
 * again. Looks for unknown keys in the data.
 */
export class WantedRanges {
  /** Ranges whose rows or columns haven't been found yet. */
  #unresolved: readonly GridSelectionRange[] = [];
  /** Ranges that were selected before all rows were fetched again. They are dropped if their rows no longer exist. */
  #former: ReadonlySet<GridSelectionRange> = new Set();
  /**
   * Ranges whose rows still exist, but not in the grid's data, for example because they're on another page. They are
   * found when they're drawn again.
   */
  #hidden: ReadonlySet<GridSelectionRange> = new Set();
  /** Ranges for which the source was last asked. */
  #lastRequested: readonly GridSelectionRange[] | undefined;
  /** Known indexes of keys. The corners of a long range are never drawn at the same time. */
  #knownPlaces: readonly KnownPlace[] = [];

  constructor(
    private readonly host: GridHost,
    /** Called when ranges were found, or when the source was asked for the missing ranges without finding any. */
    private readonly add: (ranges: readonly CellRange[]) => void,
  ) {}

  /** Ranges that haven't been found yet. */
  get missing(): readonly GridSelectionRange[] {
    return this.#unresolved;
  }

  /** Returns the ranges that are known immediately. Others are added when they are found. */
  read(selection: readonly GridSelectionRange[]): readonly CellRange[] {
    this.#unresolved = selection;
    this.#knownPlaces = [];
    const found = this.#resolve();
    void this.#request();
    return found;
  }

  /** Looks for ranges that were selected before, as soon as new cells are drawn. */
  findAgain(ranges: readonly GridSelectionRange[]): void {
    this.#former = new Set([...this.#former, ...ranges, ...this.#hidden]);
    this.#hidden = new Set();
    this.expect([...this.#unresolved, ...ranges]);
  }

  /** Waits for the rows of these ranges to return. */
  hide(ranges: readonly GridSelectionRange[]): void {
    this.#hidden = new Set([...this.#hidden, ...ranges]);
    this.#unresolved = [...this.#unresolved, ...ranges];
  }

  /** Looks for ranges only when new cells are drawn, since the current cells belong to other data. */
  expect(ranges: readonly GridSelectionRange[]): void {
    this.#unresolved = ranges;
    this.#knownPlaces = [];
  }

  /** Stops looking for ranges. Returns whether any were missing. */
  forget(): boolean {
    const hadUnresolved = this.#unresolved.length > 0;
    this.#unresolved = [];
    this.#former = new Set();
    this.#hidden = new Set();
    return hadUnresolved;
  }

  /** Called when new cells were drawn, which may contain missing keys. */
  resume(): void {
    if (this.#unresolved.length === 0) return;
    const found = this.#resolve();
    if (found.length > 0) this.add(found);
    void this.#request();
  }

  /** Called when the data has changed. Known indexes and responses in flight may be wrong. */
  invalidate(): void {
    this.#unresolved = [...this.#unresolved];
    this.#knownPlaces = [];
  }

  #resolve(): readonly CellRange[] {
    const all = this.#unresolved.map((wanted) => ({ wanted, range: readRange(wanted, this.#find) }));
    const unresolved = all.filter(({ range }) => !range);
    if (unresolved.length < all.length) this.#unresolved = unresolved.map(({ wanted }) => wanted);
    return all.flatMap(({ range }) => range ?? []);
  }

  readonly #find = (axis: GridAxis, key: unknown): number | undefined => {
    const known = this.#knownPlaces.find((each) => each.axis === axis && equals(each.key, key));
    const index = known?.index ?? findDrawnIndex(this.host, axis, key);
    if (!known && index !== undefined) this.#knownPlaces = [...this.#knownPlaces, { axis, key, index }];
    return index;
  };

  /** Asks the source for missing keys. Waits for the first cells, since a source may not know its columns before. */
  async #request(): Promise<void> {
    const { host } = this;
    const unresolved = this.#unresolved;
    if (unresolved.length === 0 || unresolved === this.#lastRequested || host.cells.size === 0) return;
    this.#lastRequested = unresolved;
    const lost = new Set<GridSelectionRange>();
    for (const wanted of unresolved.filter((each) => !this.#hidden.has(each))) {
      for (const keys of [wanted.startKey, wanted.endKey]) {
        const unknownOn = (axis: GridAxis) => (this.#find(axis, keys?.[axis]) === undefined ? keys?.[axis] : undefined);
        const unknown = { row: unknownOn('row'), column: unknownOn('column') };
        if (lost.has(wanted) || !(isSet(unknown.row) || isSet(unknown.column))) continue;
        const found = await findIndexes(host, unknown);
        const isMissing = found && isSet(unknown.row) && found.row === undefined;
        const isHidden = isMissing && this.#former.has(wanted) && (await stillExists(host, unknown.row));
        if (unresolved !== this.#unresolved) return;
        if (isHidden) {
          this.#hidden = new Set([...this.#hidden, wanted]);
          break;
        }
        for (const axis of ['row', 'column'] as const) {
          const index = found?.[axis];
          if (index !== undefined) this.#knownPlaces = [...this.#knownPlaces, { axis, key: unknown[axis], index }];
          else if (found && host.source?.indexes && isSet(unknown[axis]) && this.#former.has(wanted)) lost.add(wanted);
        }
      }
    }
    const ranges = this.#resolve();
    if (lost.size > 0) this.#unresolved = this.#unresolved.filter((each) => !lost.has(each));
    this.#lastRequested = this.#unresolved;
    this.add(ranges);
  }
}
