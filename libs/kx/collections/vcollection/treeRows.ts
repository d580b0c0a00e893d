import { equals } from '../../kernel/keyUtils.ts';
import type { FetchListIterator, FetchListParameters, Item, TreeDataProvider } from '../../providers/contract.ts';
import type { AdditionPart, MutationDetail } from '../../providers/events.ts';
import { findNewItems, itemsOf } from '../../providers/iteration.ts';
import { KeyMap } from '../../providers/keys/keyMap.ts';
import { filterPart } from '../../providers/mutationParts.ts';
import { applyEvent } from './applyEvent.ts';
import type { TreeMetadata } from './renderedData.ts';

export interface TreeRow extends Item {
  readonly metadata: TreeMetadata;
}

interface Place {
  readonly level: TreeLevel;
  readonly row: TreeRow;
}

/**
 * The children of one row, or the top level. Contains the rows that have been read, and the number of those that are
 * shown.
 */
class TreeLevel {
  rows: readonly TreeRow[] = [];
  shown = 0;

  constructor(
    /** The parent row. Undefined at the top level. */
    readonly above: Place | undefined,
    private iterator: FetchListIterator | undefined,
    private readonly toTreeRow: (item: Item, above: TreeRow | undefined) => TreeRow,
  ) {}

  get hasMore(): boolean {
    return this.shown < this.rows.length || this.iterator !== undefined;
  }

  get last(): TreeRow | undefined {
    return this.rows[this.shown - 1];
  }

  /** Shows the next row, and reads more rows if necessary. Undefined after the last one. */
  async showNext(): Promise<TreeRow | undefined> {
    while (this.shown === this.rows.length && this.iterator) {
      const { value, done } = await this.iterator.next();
      if (done || value.data.length === 0) this.iterator = undefined;
      this.rows = this.rows.concat(
        findNewItems(itemsOf(value), this.rows).map((item) => this.toTreeRow(item, this.above?.row)),
      );
    }
    const row = this.rows[this.shown];
    if (row) this.shown++;
    return row;
  }

  /** Hides all rows after this one. */
  hideAfter(row: TreeRow): void {
    this.shown = this.#indexOf(row) + 1;
  }

  /**
   * Applies an event. Added rows stay hidden if other hidden rows come before them. These can also be children of the
   * last shown row, unless `isLastComplete`.
   */
  apply(detail: MutationDetail, isLastComplete: boolean): void {
    const existing = new Set<Item>(this.rows);
    const hidden = new Set<Item>(this.rows.slice(this.shown));
    const { last } = this;
    const rows = applyEvent(this.rows, detail, this.iterator === undefined);
    const firstHidden = rows.findIndex((row) => hidden.has(row));
    this.rows = rows.map((row) => (isOneOf(row, existing) ? row : this.toTreeRow(row, this.above?.row)));
    this.shown = firstHidden < 0 ? rows.length : firstHidden;
    if (last && !isLastComplete && this.#indexOf(last) >= 0) this.hideAfter(last);
  }

  #indexOf({ metadata }: TreeRow): number {
    return this.rows.findIndex((row) => equals(row.metadata.key, metadata.key));
  }
}

const isOneOf = (row: Item, known: ReadonlySet<Item>): row is TreeRow => known.has(row);

/**
 * The rows of a tree as one list, in which each expanded row is followed by its children. Rows are read in blocks,
 * separately for each level, from the first shown row to the last.
 */
export class TreeRows {
  readonly #top: TreeLevel;
  /** Levels by the key of their parent row. */
  readonly #levels = new KeyMap<unknown, TreeLevel>();

  constructor(
    private readonly provider: TreeDataProvider,
    private readonly parameters: FetchListParameters,
    private readonly isExpanded: (key: unknown) => boolean,
    /** Called when none of an expanded row's children can be read. The rows after them are still shown. */
    private readonly handleFailure: (key: unknown, reason: unknown) => void = () => {},
  ) {
    this.#top = this.#createLevel(provider, undefined);
  }

  get shown(): readonly TreeRow[] {
    return [...this.#walk(this.#top)];
  }

  get hasMore(): boolean {
    return this.#hasMoreFrom(this.#top);
  }

  /** Whether the children of an expanded row are loaded. */
  isOpen(key: unknown): boolean {
    return this.#levels.has(key);
  }

  /** Shows up to `count` more rows. */
  async showMore(count: number): Promise<void> {
    await this.#readFrom(this.#deepest(this.#top), count, undefined);
  }

  /**
   * Shows the first rows below an expanded row: `count`, but no fewer than before. If some of its children aren't shown
   * yet, the rows after them stay hidden until the rest is read.
   */
  async open(key: unknown, count: number): Promise<void> {
    const above = this.#find(key);
    const provider = above && this.provider.getChildDataProvider(key);
    if (!provider) return;
    const level = this.#createLevel(provider, above);
    const before = this.#levels.get(key);
    await this.#readFrom(level, Math.max(count, before ? [...this.#walk(before)].length : 0), level);
    if (!this.isExpanded(key)) return;
    this.#levels.set(key, level);
    if (!this.#hasMoreFrom(level)) return;
    for (let place: Place | undefined = above; place; place = place.level.above) place.level.hideAfter(place.row);
  }

  /** Forgets the children of rows that are no longer expanded. */
  close(): void {
    for (const key of [...this.#levels.keys()]) if (!this.isExpanded(key)) this.#levels.delete(key);
  }

  apply(detail: MutationDetail): void {
    for (const level of [this.#top, ...this.#levels.values()]) {
      const parentKey = level.above?.row.metadata.key ?? null;
      const take = (part: AdditionPart | null | undefined) =>
        filterPart(part, (_key, index) => equals(part?.parentKeys?.[index] ?? null, parentKey));
      // The application may have added the row to another level before. Some providers don't say where it was removed.
      const remove = detail.remove?.parentKeys ? take(detail.remove) : detail.remove;
      const below = level.last && this.#getChildLevel(level.last);
      level.apply({ ...detail, remove, add: take(detail.add) }, !below || !this.#hasMoreFrom(below));
    }
    for (const key of detail.remove?.keys ?? []) if (!this.#find(key)) this.#levels.delete(key);
  }

  *#walk(level: TreeLevel): Iterable<TreeRow> {
    for (const row of level.rows.slice(0, level.shown)) {
      yield row;
      const below = this.#getChildLevel(row);
      if (below) yield* this.#walk(below);
    }
  }

  #getChildLevel({ metadata: { key } }: TreeRow): TreeLevel | undefined {
    return this.isExpanded(key) ? this.#levels.get(key) : undefined;
  }

  #find(key: unknown): Place | undefined {
    for (const level of [this.#top, ...this.#levels.values()]) {
      const row = level.rows.find(({ metadata }) => equals(metadata.key, key));
      if (row) return { level, row };
    }
    return undefined;
  }

  /** Returns the level that contains the last shown row. */
  #deepest(level: TreeLevel): TreeLevel {
    const below = level.last && this.#getChildLevel(level.last);
    return below ? this.#deepest(below) : level;
  }

  #hasMoreFrom(level: TreeLevel): boolean {
    const below = level.last && this.#getChildLevel(level.last);
    return level.hasMore || (below !== undefined && this.#hasMoreFrom(below));
  }

  /** Shows up to `count` rows after the last one of a level, and continues in the levels above it, up to `end`. */
  async #readFrom(start: TreeLevel, count: number, end: TreeLevel | undefined): Promise<void> {
    let level: TreeLevel | undefined = start;
    for (let remaining = count; level && remaining > 0; ) {
      const row: TreeRow | undefined = await this.#showNext(level, start);
      if (row) {
        remaining--;
        level = this.#descend({ level, row }) ?? level;
      } else {
        level = level === end ? undefined : level.above?.level;
      }
    }
  }

  async #showNext(level: TreeLevel, start: TreeLevel): Promise<TreeRow | undefined> {
    try {
      return await level.showNext();
    } catch (reason) {
      const key = level.above?.row.metadata.key;
      if (level === start || !level.above || level.rows.length > 0) throw reason;
      this.#levels.delete(key);
      this.handleFailure(key, reason);
      return undefined;
    }
  }

  /** Creates the level below a new row, if that is expanded. */
  #descend(place: Place): TreeLevel | undefined {
    const { key, isLeaf } = place.row.metadata;
    const provider = !isLeaf && this.isExpanded(key) ? this.provider.getChildDataProvider(key) : null;
    if (!provider) return undefined;
    const level = this.#createLevel(provider, place);
    this.#levels.set(key, level);
    return level;
  }

  #createLevel(provider: Pick<TreeDataProvider, 'fetchFirst'>, above: Place | undefined): TreeLevel {
    const iterator = provider.fetchFirst(this.parameters)[Symbol.asyncIterator]();
    return new TreeLevel(above, iterator, (item, parent) => this.#toTreeRow(item, parent));
  }

  #toTreeRow({ data, metadata }: Item, above: TreeRow | undefined): TreeRow {
    const isLeaf = this.provider.getChildDataProvider(metadata.key) === null;
    const treeDepth = above ? above.metadata.treeDepth + 1 : 0;
    return { data, metadata: { ...metadata, parentKey: above?.metadata.key ?? null, treeDepth, isLeaf } };
  }
}
