/*
 * Keeps the rows of one data provider in memory and tells a widget about changes. The first read
 * loads them through the row reader, and later ones answer from memory. An event of the provider
 * leads to a patched or newly read set of rows, which replaces the stored one when it's complete.
 * Fetches and updates share one task queue and rely on running one after the other, because each
 * starts from the rows that the previous one left.
 */
import { compareValues } from '../../kernel/equality.ts';
import { Logger } from '../../kernel/logger.ts';
import { createTaskQueue } from '../../kernel/taskQueue.ts';
import type { DataProvider, Item } from '../../providers/contract.ts';
import type { AdditionPart, MutationDetail, MutationPart, ProviderEvent } from '../../providers/events.ts';
import { mapOfKeys, setOfKeys } from '../../providers/keys/collections.ts';
import { KeyMap } from '../../providers/keys/keyMap.ts';
import type { KeySet } from '../../providers/keys/keySet.ts';
import { findRemovedKeys } from '../../providers/mutationParts.ts';
import type { FetchedRows, HandlerEvent } from './contract.ts';
import {
  type AddedRow,
  findRow,
  patchLevel,
  type RowChanges,
  type RowLevel,
  replaceChildren,
  toFetchedRows,
} from './rowLevels.ts';
import type { RowReader } from './rowReader.ts';

export interface RowListener {
  /** Name of the widget's option that contains the rows. */
  readonly dataProperty: string;
  readonly notify: (event: HandlerEvent) => void;
  /** Resolves when the application's bindings have delivered everything that belongs to a change. */
  readonly waitForBindings: () => Promise<void>;
}

/** All rows of one provider. Fetches them once, and then keeps them up to date until they're released. */
export class LiveRows {
  readonly provider: DataProvider;
  readonly #reader: RowReader;
  readonly #listener: RowListener;
  readonly #enqueue = createTaskQueue();
  /** Undefined until all rows were fetched once. After a failure, the next caller tries again. */
  #rows: RowLevel | undefined;
  #isReleased = false;

  constructor(provider: DataProvider, reader: RowReader, listener: RowListener) {
    this.provider = provider;
    this.#reader = reader;
    this.#listener = listener;
    provider.addEventListener('refresh', this.#refresh);
    provider.addEventListener('mutate', this.#mutate);
  }

  release(): void {
    this.#isReleased = true;
    this.provider.removeEventListener('refresh', this.#refresh);
    this.provider.removeEventListener('mutate', this.#mutate);
  }

  /** Rejects if the rows can't be fetched. */
  async read(): Promise<FetchedRows> {
    // Looks at the stored rows again, because a caller that waited behind another one can find
    // them fetched by then.
    const fetch = async () => {
      this.#rows ??= await this.#reader.readLevel();
      return this.#rows;
    };
    return toFetchedRows(this.#rows ?? (await this.#enqueue(fetch)), this.#reader.isTree);
  }

  /** Fetches the children of a row, and stores them below it. */
  readChildren(parentKey: unknown, expanded: KeySet): Promise<FetchedRows> {
    const isParent = (key: unknown) => compareValues(parentKey, key);
    return this.#enqueue(async () => {
      const depth = findRow(this.#rows ?? [], isParent)?.depth ?? 0;
      const children = (await this.#reader.readChildren(parentKey, depth, expanded)) ?? [];
      // As long as no rows are stored, the children are only returned, as there is no level to put
      // them in.
      this.#rows &&= replaceChildren(this.#rows, isParent, children);
      return toFetchedRows(children, true);
    });
  }

  /**
   * A field with an arrow function stays the same object, which removeEventListener needs to find
   * the listener again.
   */
  readonly #refresh = (): void => this.#update(() => this.#reader.readLevel());

  readonly #mutate = ({ detail }: ProviderEvent<MutationDetail>): void => {
    const removed = findRemovedKeys(detail ?? {});
    // Sent at once and not from the queue, so the listener knows the removed keys before the rows
    // change.
    if (removed.length > 0) this.#listener.notify({ type: 'removeKeys', keys: removed });
    this.#update(async (rows) => patchLevel(rows, await this.#readChanges(rows, detail ?? {})));
  };

  /**
   * Reports notReady before the task gets its turn, and dataUpdated at its end even after a
   * failure, when the former rows stay.
   */
  #update(compute: (rows: RowLevel) => Promise<RowLevel>): void {
    const { dataProperty, notify, waitForBindings } = this.#listener;
    notify({ type: 'notReady' });
    void this.#enqueue(async () => {
      if (this.#isReleased) return;
      try {
        // With no rows yet there is nothing to patch, so all are read. The result is stored only
        // after the bindings are done; until then, read still returns the former rows.
        const rows = await (this.#rows ? compute(this.#rows) : this.#reader.readLevel());
        await waitForBindings();
        this.#rows = rows;
      } catch (error) {
        Logger.error('Failed to update the rows of a visualization:', error);
      }
      if (this.#isReleased) return;
      notify({ type: 'clearState', dataProperty });
      notify({ type: 'dataUpdated', dataProperty });
    });
  }

  /** Fetches rows for which the event contains only keys. */
  async #readChanges(rows: RowLevel, { remove, add, update }: MutationDetail): Promise<RowChanges> {
    const [added, updated] = await Promise.all([this.#getItems(add), this.#getItems(update)]);
    // Keys of added rows count as removed too, so that a row already present under such a key
    // isn't kept beside the new one.
    return {
      removed: setOfKeys([...(remove?.keys ?? []), ...(add?.keys ?? [])]),
      updated: mapOfKeys(updated.map(({ data, metadata }) => [metadata.key, data])),
      added: add ? await this.#locateAddedRows(rows, add, added) : new KeyMap(),
    };
  }

  async #getItems(part: MutationPart | null | undefined): Promise<readonly Item[]> {
    if (!part) return [];
    const keys = [...part.keys];
    const { data, metadata } = part;
    // Data and metadata belong to the keys by position: data[1] is the row of the second key.
    // Without data the rows are fetched, and keys that aren't found are left out.
    if (data) return keys.map((key, index) => ({ data: data[index], metadata: metadata?.[index] ?? { key } }));
    const itemsByKey = part.keys.size > 0 ? await this.#reader.readByKeys(part.keys) : new Map<unknown, Item>();
    return keys.flatMap((key) => itemsByKey.get(key) ?? []);
  }

  /**
   * Returns the positions of new rows. Skips rows below a collapsed row, because they're fetched when it's expanded.
   */
  async #locateAddedRows(rows: RowLevel, add: AdditionPart, items: readonly Item[]): Promise<RowChanges['added']> {
    const added = new KeyMap<unknown, readonly AddedRow[]>();
    const indexes = mapOfKeys([...add.keys].map((key, index) => [key, index]));
    for (const item of items) {
      // The position comes from the key, as items can be fewer than keys. If b of a, b, c isn't
      // found, c is the second item but still takes indexes[2].
      const index = indexes.get(item.metadata.key) ?? 0;
      const parentKey = add.parentKeys?.[index] ?? null;
      const parent = findRow(rows, (key) => compareValues(parentKey, key));
      if (parentKey !== null && !parent?.node.children) continue;
      // Depth is one more than that of the parent, or 0 without one. If the event has
      // addBeforeKeys, its afterKeys are ignored.
      const row: AddedRow = {
        item: await this.#reader.readBelow(item, parent ? parent.depth + 1 : 0),
        index: add.indexes?.[index],
        beforeKey: add.addBeforeKeys?.[index],
        afterKey: add.addBeforeKeys ? undefined : add.afterKeys?.[index],
      };
      added.set(parentKey, [...(added.get(parentKey) ?? []), row]);
    }
    return added;
  }
}
