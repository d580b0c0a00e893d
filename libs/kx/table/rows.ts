import type { ItemMetadata } from '../providers/contract.ts';
import { KeyAwareSet } from '../providers/keys/keyAwareSet.ts';
import { KeyMap } from '../providers/keys/keyMap.ts';

/** A row in the data. */
export interface RowRecord {
  readonly key: unknown;
  readonly data: unknown;
  readonly metadata: ItemMetadata;
  /** Index in the data, of which the table may display only a part. */
  readonly index: number;
}

/** Converts a row's key to text for element ids. */
export const textOfKey = (key: unknown): string =>
  typeof key === 'object' && key !== null ? JSON.stringify(key) : String(key);

/** A displayed row. */
export interface TableRow extends Omit<RowRecord, 'index'> {
  readonly element: HTMLTableRowElement;
  /** Index in the data. Updated when rows above it are added or removed. */
  index: number;
  /** True while the row fades out, after it was removed from the data. */
  isRemoved?: boolean;
}

/** The displayed rows, by index, key and element. Rows of nested tables aren't included. */
export class TableRows {
  readonly #list: TableRow[] = [];
  readonly #byKey = new KeyMap<unknown, TableRow>();
  readonly #byElement = new Map<Element, TableRow>();
  /** Keys of rows that are no longer displayed but still exist, for example behind the loaded rows. */
  readonly elsewhere = new KeyAwareSet<unknown>();

  constructor(private readonly body: Element) {}

  /** In display order. */
  get all(): readonly TableRow[] {
    return this.#list;
  }

  get length(): number {
    return this.#list.length;
  }

  at(index: number): TableRow | undefined {
    return index < 0 ? undefined : this.#list[index];
  }

  get(key: unknown): TableRow | undefined {
    return this.#byKey.get(key);
  }

  /** Returns -1 if the row is no longer displayed. */
  indexOf(row: TableRow | undefined): number {
    return row ? this.#list.indexOf(row) : -1;
  }

  indexOfKey(key: unknown): number {
    return this.indexOf(this.get(key));
  }

  /** Returns the row that contains a node. */
  containing(node: unknown): TableRow | undefined {
    let element = node instanceof Node ? (node instanceof Element ? node : node.parentElement) : null;
    while (element && this.body.contains(element)) {
      const row = this.#byElement.get(element);
      if (row) return row;
      element = element.parentElement;
    }
    return undefined;
  }

  insert(at: number, rows: readonly TableRow[]): void {
    this.#list.splice(at, 0, ...rows);
    for (const row of rows) this.#index(row);
  }

  remove(rows: readonly TableRow[]): void {
    const removed = new Set(rows);
    const kept = this.#list.filter((row) => !removed.has(row));
    this.#list.splice(0, this.#list.length, ...kept);
    for (const row of rows) this.#forget(row);
  }

  /** Replaces a row with its newly rendered version. */
  replace(before: TableRow, after: TableRow): void {
    const index = this.#list.indexOf(before);
    if (index < 0) return;
    this.#list[index] = after;
    this.#forget(before);
    this.#index(after);
  }

  /** Call this after rows were added or removed. `first` is the index of the first displayed row in the data. */
  renumber(first: number): void {
    for (const [at, row] of this.#list.entries()) row.index = first + at;
  }

  #forget(row: TableRow): void {
    if (this.#byKey.get(row.key) === row) this.#byKey.delete(row.key);
    this.#byElement.delete(row.element);
  }

  #index(row: TableRow): void {
    this.#byKey.set(row.key, row);
    this.#byElement.set(row.element, row);
    this.elsewhere.delete(row.key);
  }
}
