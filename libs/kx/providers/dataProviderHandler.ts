import { Logger } from '../kernel/logger.ts';
import { createTaskQueue } from '../kernel/taskQueue.ts';
import { applyMutation } from './applyMutation.ts';
import type { DataProvider, Item } from './contract.ts';
import type { MutationDetail, ProviderEvent } from './events.ts';
import { fetchAll } from './iteration.ts';

export interface HandlerItem<Key = unknown, Row = unknown> extends Item<Key, Row> {
  readonly key: Key;
}

export interface HandlerCallback<Key = unknown, Row = unknown> {
  onDataUpdated(items: readonly HandlerItem<Key, Row>[]): void;
}

/** Starts a busy state, and returns a function that ends it. */
export type AddBusyState = (description: string) => () => void;

/**
 * Reports all rows of a provider, immediately and after each change, until it's destroyed. Simultaneous changes are
 * reported together, because applications often move a row by removing it first.
 */
export class DataProviderHandler<Key = unknown, Row = unknown> {
  readonly #provider: DataProvider<Key, Row>;
  readonly #addBusyState: AddBusyState;
  #callback: HandlerCallback<Key, Row> | undefined;
  /** Undefined until all rows have been fetched once. */
  #items: readonly Item<Key, Row>[] | undefined;
  readonly #enqueue = createTaskQueue();
  /** Whether the last queued update is a fetch that hasn't begun yet. */
  #isFetchQueued = false;
  /** Number of mutations that are still to be applied. */
  #queuedMutations = 0;
  /** Functions that end the busy states of current updates. */
  readonly #endFunctions = new Set<() => void>();

  constructor(provider: DataProvider<Key, Row>, addBusyState: AddBusyState, callback: HandlerCallback<Key, Row>) {
    this.#provider = provider;
    this.#addBusyState = addBusyState;
    this.#callback = callback;
    provider.addEventListener('refresh', this.#fetch);
    provider.addEventListener('mutate', this.#mutate);
    this.#fetch();
  }

  destroy(): void {
    this.#callback = undefined;
    this.#items = undefined;
    this.#provider.removeEventListener('refresh', this.#fetch);
    this.#provider.removeEventListener('mutate', this.#mutate);
    // The provider may respond late or never.
    for (const end of this.#endFunctions) end();
    this.#endFunctions.clear();
  }

  readonly #fetch = (): void => {
    // If rows are refreshed faster than they arrive, the next fetch covers all refreshes before it.
    if (this.#isFetchQueued) return;
    this.#isFetchQueued = true;
    this.#update('fetching data', () => {
      this.#isFetchQueued = false;
      return fetchAll(this.#provider);
    });
  };

  readonly #mutate = ({ detail }: ProviderEvent<MutationDetail<Key, Row>>): void => {
    this.#isFetchQueued = false;
    this.#queuedMutations++;
    this.#update('updating data from mutation event', () => {
      this.#queuedMutations--;
      const items = this.#items && applyMutation(this.#items, detail ?? {});
      return items ?? fetchAll(this.#provider);
    });
  };

  #update(description: string, compute: () => readonly Item<Key, Row>[] | Promise<readonly Item<Key, Row>[]>): void {
    const end = this.#addBusyState(description);
    this.#endFunctions.add(end);
    this.#enqueue(async () => {
      if (!this.#callback) return;
      const items = await compute();
      if (!this.#callback) return;
      this.#items = items;
      if (this.#queuedMutations === 0)
        this.#callback.onDataUpdated(items.map((item) => ({ ...item, key: item.metadata.key })));
    })
      .catch((error: unknown) => Logger.error('Failed to update the rows of a data provider:', error))
      .finally(() => this.#endFunctions.delete(end) && end());
  }
}
