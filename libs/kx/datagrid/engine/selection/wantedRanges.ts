import { equals } from '../../../kernel/keyUtils.ts';
import { Logger } from '../../../kernel/logger.ts';
import type { GridAxis } from '../../../providers/older/gridContract.ts';
import type { GridSelectionRange } from '../../options.ts';
import type { CellRange } from '../cellRanges.ts';
import type { GridHost } from '../host.ts';
import { readRange } from './rangeOption.ts';

type Find = (axis: GridAxis, key: unknown) => number | undefined;

interface KnownPlace {
  readonly axis: GridAxis;
  readonly key: unknown;
  readonly index: number;
}

/** Reads the ranges that the page wants selected. Those with keys that nobody has seen are looked for in the data. */
export class WantedRanges {
  /** Those whose rows or columns aren't found so far. */
  #open: readonly GridSelectionRange[] = [];
  /** What the source was asked for last. */
  #asked: readonly GridSelectionRange[] | undefined;

  constructor(
    private readonly host: GridHost,
    private readonly add: (ranges: readonly CellRange[]) => void,
  ) {}

  /** Returns those that can be told at once. The others are added once they are found. */
  read(selection: readonly GridSelectionRange[]): readonly CellRange[] {
    this.#open = selection;
    const found = this.#take(this.#findDrawn);
    this.#ask();
    return found;
  }

  /** Returns whether some were still looked for. */
  forget(): boolean {
    const hadOpen = this.#open.length > 0;
    this.#open = [];
    return hadOpen;
  }

  /** Called when cells came, which may be those that are looked for. */
  resume(): void {
    if (this.#open.length === 0) return;
    const found = this.#take(this.#findDrawn);
    if (found.length > 0) this.add(found);
    this.#ask();
  }

  /** The data have changed, so that an answer on its way may be wrong. */
  askAnew(): void {
    this.#open = [...this.#open];
  }

  #take(find: Find): readonly CellRange[] {
    const all = this.#open.map((wanted) => ({ wanted, range: readRange(wanted, find) }));
    const open = all.filter(({ range }) => !range);
    if (open.length < all.length) this.#open = open.map(({ wanted }) => wanted);
    return all.flatMap(({ range }) => range ?? []);
  }

  readonly #findDrawn: Find = (axis, key) => {
    for (const cell of this.host.cells.all()) if (equals(cell.keys[axis], key)) return cell[axis];
    return undefined;
  };

  /** Before its first cells, a source may not know its columns. */
  #ask(): void {
    const { cells, tasks, source } = this.host;
    if (this.#open.length === 0 || this.#open === this.#asked || cells.size === 0 || !source?.indexes) return;
    this.#asked = this.#open;
    tasks
      .during('looking for selected rows', () => this.#search(this.#open))
      .catch((reason) => {
        Logger.error('Selected rows of a grid could not be looked for:', reason);
      });
  }

  async #search(open: readonly GridSelectionRange[]): Promise<void> {
    const { source } = this.host;
    const places: KnownPlace[] = [];
    const find: Find = (axis, key) =>
      this.#findDrawn(axis, key) ?? places.find((each) => each.axis === axis && equals(each.key, key))?.index;
    for (const keys of open.flatMap(({ startKey, endKey }) => [startKey, endKey])) {
      const openKey = (axis: GridAxis) => (find(axis, keys?.[axis]) === undefined ? (keys?.[axis] ?? null) : null);
      const wanted = { row: openKey('row'), column: openKey('column') };
      if (wanted.row === null && wanted.column === null) continue;
      const found = await source?.indexes?.(wanted);
      if (open !== this.#open) return;
      for (const axis of ['row', 'column'] as const) {
        if (found && found[axis] >= 0) places.push({ axis, key: wanted[axis], index: found[axis] });
      }
    }
    const ranges = this.#take(find);
    this.#asked = this.#open;
    if (ranges.length > 0) this.add(ranges);
  }
}
