import { isEmpty } from '../../kernel/equality.ts';
import { Logger } from '../../kernel/logger.ts';
import { createTaskQueue } from '../../kernel/taskQueue.ts';
import { type ListChanges, mutationsOf, offsetAfterChange } from '../array/changes.ts';
import { BehaviorSubject } from '../behaviorSubject.ts';
import type {
  Capabilities,
  FetchByKeysParameters,
  FetchByKeysResults,
  FetchByOffsetParameters,
  FetchByOffsetResults,
  FetchListIterable,
  FetchListParameters,
  TreeDataProvider,
} from '../contract.ts';
import { DataProviderMutationEvent, DataProviderRefreshEvent, type MutationDetail } from '../events.ts';
import { findByOffset, itemsOf } from '../iteration.ts';
import { mapOfKeys, setOfKeys } from '../keys/collections.ts';
import { ExpandedKeySet, type KeySet } from '../keys/keySet.ts';
import { isSameQuery } from '../query.ts';
import { ProviderWrapper } from '../wrapper.ts';
import { type FlatItem, VisibleRows } from './visibleRows.ts';

export interface ExpandedRows {
  readonly value: KeySet;
  /** Resolves when the list contains the rows for this key set. */
  readonly completionPromise: Promise<void>;
}

const capabilities: Partial<Capabilities> = {
  fetchByOffset: { implementation: 'iteration' },
  fetchFirst: { iterationSpeed: 'delayed', caching: 'visitedByCurrentIterator', iterateAfterDone: 'notAllowed' },
};

/**
 * Shows a tree as one list, in which expanded rows are followed by the rows below them. The metadata of each row
 * contains its position in the tree (`FlatRowMetadata`). Indexes in events refer to the order that was last requested.
 */
export class FlattenedTreeDataProviderView<Row = unknown> extends ProviderWrapper<unknown, Row> {
  readonly #tree: TreeDataProvider<unknown, Row>;
  readonly #expandedSubject: BehaviorSubject<ExpandedRows>;
  #expandedKeys: KeySet;
  #visibleRows: VisibleRows<Row> | undefined;
  readonly #enqueue = createTaskQueue();

  constructor(tree: TreeDataProvider<unknown, Row>, { expanded = new ExpandedKeySet() }: { expanded?: KeySet } = {}) {
    super(tree);
    this.#tree = tree;
    this.#expandedKeys = expanded;
    this.#expandedSubject = new BehaviorSubject({ value: expanded, completionPromise: Promise.resolve() });
  }

  getExpandedObservable(): Pick<BehaviorSubject<ExpandedRows>, 'subscribe'> {
    return this.#expandedSubject;
  }

  /** If the rows for the new key set can't be read, restores the key set of the current rows. */
  setExpanded(expanded: KeySet): void {
    this.#expandedKeys = expanded;
    // Closing a group must not wait for rows that are being read.
    if (this.#visibleRows) this.#report(this.#visibleRows.close(expanded), () => true);
    const hasToRead = this.#visibleRows?.hasToRead(expanded) ?? true;
    const change = this.#change((rows) => rows.setExpanded(expanded), { onlyHides: true });
    change.catch((error: unknown) => {
      Logger.error('Failed to read the rows below an expanded row:', error);
      // The previous key set may have failed too, so this restores the key set of the current rows.
      if (this.#expandedKeys === expanded && this.#visibleRows) this.setExpanded(this.#visibleRows.expanded);
    });
    this.#expandedSubject.next({ value: expanded, completionPromise: hasToRead ? change : Promise.resolve() });
  }

  /** -1 if unknown. */
  async countChildren(parentKey: unknown): Promise<number> {
    const children = parentKey === null ? this.#tree : this.#tree.getChildDataProvider(parentKey);
    return children ? children.getTotalSize() : 0;
  }

  override fetchFirst(parameters: FetchListParameters = {}): FetchListIterable<unknown, Row> {
    return {
      [Symbol.asyncIterator]: () => {
        let visibleRows: VisibleRows<Row> | undefined;
        let previousRows: readonly FlatItem<Row>[] = [];
        let offset = 0;
        const iteration = {
          catchUp: () => {
            const { rows = [] } = visibleRows ?? {};
            offset = offsetAfterChange(offset, previousRows, rows);
            previousRows = rows;
          },
        };
        const next = async () => {
          if (!visibleRows) this.openIterations.begin(iteration, parameters.clientId);
          visibleRows ??= this.#rowsFor(parameters);
          const { size = -1 } = parameters;
          let end: number;
          // Rows may be hidden while others are being read.
          do {
            iteration.catchUp();
            end = size > 0 ? offset + size : Number.POSITIVE_INFINITY;
            await visibleRows.readUntil(end);
            iteration.catchUp();
          } while (!visibleRows.isComplete && previousRows.length < end);
          visibleRows.markReported();
          const items = previousRows.slice(offset, end);
          offset += items.length;
          const [data, metadata] = [items.map((item) => item.data), items.map((item) => item.metadata)];
          const done = visibleRows.isComplete && offset >= previousRows.length;
          if (done) this.openIterations.end(iteration);
          return { value: { fetchParameters: parameters, data, metadata }, done };
        };
        return { next: () => this.#enqueue(next) };
      },
    };
  }

  override fetchByOffset(parameters: FetchByOffsetParameters): Promise<FetchByOffsetResults<unknown, Row>> {
    return findByOffset(this, parameters);
  }

  /** Also finds rows below collapsed ones. */
  override async fetchByKeys(parameters: FetchByKeysParameters): Promise<FetchByKeysResults<unknown, Row>> {
    const found = await super.fetchByKeys(parameters);
    const visibleMetadata = mapOfKeys((this.#visibleRows?.rows ?? []).map(({ metadata }) => [metadata.key, metadata]));
    const results = Array.from(
      found.results,
      ([key, item]) => [key, { ...item, metadata: visibleMetadata.get(key) ?? item.metadata }] as const,
    );
    return { ...found, results: mapOfKeys(results) };
  }

  override async getTotalSize(): Promise<number> {
    return this.#visibleRows?.isComplete ? this.#visibleRows.rows.length : -1;
  }

  override getCapability<Name extends keyof Capabilities>(name: Name): Capabilities[Name] | null {
    return capabilities[name] ?? super.getCapability(name);
  }

  protected override onMutation({ remove, add, update }: MutationDetail<unknown, Row>): void {
    const { data, metadata } = update ?? {};
    const { sortCriteria, filterCriterion } = this.#visibleRows?.parameters ?? {};
    // Changed rows can belong elsewhere in another order, and appear or disappear in filtered rows.
    const canMove = Boolean(sortCriteria?.length || filterCriterion);
    if (remove || add || canMove || !data || !metadata) {
      this.onRefresh();
      return;
    }
    const changed = mapOfKeys(itemsOf({ data, metadata }).map((item) => [item.metadata.key, item.data]));
    this.#updateAfterTreeChange(async (rows) =>
      rows.replace((item) => {
        const { key } = item.metadata;
        return changed.has(key) ? { ...item, data: changed.get(key) ?? item.data } : item;
      }),
    );
  }

  protected override onRefresh(): void {
    this.#updateAfterTreeChange((rows) => rows.readAgain());
  }

  #updateAfterTreeChange(update: (rows: VisibleRows<Row>) => Promise<void>): void {
    this.#change(update).catch((error: unknown) => {
      Logger.warn('Failed to read the rows of a tree after a change:', error);
      this.#visibleRows = undefined;
      // Components that show the rows fetch them again, and notify the user if that fails.
      this.dispatchEvent(new DataProviderRefreshEvent());
    });
  }

  /**
   * Returns the rows of the last consumer if they are up to date and in the requested order. Events report changes to
   * these rows.
   */
  #rowsFor(parameters: FetchListParameters): VisibleRows<Row> {
    if (!this.#visibleRows || !this.hasListeners || !isSameQuery(this.#visibleRows.parameters, parameters)) {
      this.#visibleRows = new VisibleRows(this.#tree, parameters, this.#expandedKeys);
    }
    return this.#visibleRows;
  }

  /** With `onlyHides`, all removed rows still exist in closed groups. */
  #change(change: (rows: VisibleRows<Row>) => Promise<void>, { onlyHides = false } = {}): Promise<void> {
    return this.#enqueue(async () => {
      const visibleRows = this.#visibleRows;
      if (!visibleRows) return;
      await change(visibleRows);
      const existing = onlyHides ? undefined : await this.#findExisting(visibleRows.changes);
      this.#report(visibleRows.takeChanges(), (key) => onlyHides || existing?.has(key) === true);
    });
  }

  #report(changes: ListChanges<unknown, Row>, stillExists: (key: unknown) => boolean): void {
    const details = changes.hasNoCommonRow ? undefined : mutationsOf(changes, stillExists);
    if (!details) this.dispatchEvent(new DataProviderRefreshEvent());
    for (const detail of details ?? []) if (!isEmpty(detail)) this.dispatchEvent(new DataProviderMutationEvent(detail));
  }

  /** Returns which of the removed rows still exist in a closed group. Undefined if the tree can't look up keys. */
  async #findExisting(changes: ListChanges<unknown, Row>): Promise<ReadonlySet<unknown> | undefined> {
    const removed = changes.hasNoCommonRow ? [] : changes.removed;
    if (removed.length === 0 || this.getCapability('fetchByKeys')?.implementation !== 'lookup') return undefined;
    const { results } = await this.#tree.containsKeys({
      keys: setOfKeys(removed.map(({ item }) => item.metadata.key)),
    });
    return results;
  }
}
