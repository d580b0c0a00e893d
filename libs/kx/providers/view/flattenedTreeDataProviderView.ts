import { isEmpty } from '../../kernel/equality.ts';
import { Logger } from '../../kernel/logger.ts';
import { createTurns } from '../../kernel/turns.ts';
import { changesBetween, hasOtherData, mutationOf, offsetAfterChange } from '../array/changes.ts';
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
import { mapOfKeys } from '../keys/collections.ts';
import { ExpandedKeySet, type KeySet } from '../keys/keySet.ts';
import { isSameQuery } from '../query.ts';
import { ProviderWrapper } from '../wrapper.ts';
import { type FlatItem, OpenRows } from './openRows.ts';

export interface ExpandedRows {
  readonly value: KeySet;
  /** Resolves when the list has the rows that belong to it. */
  readonly completionPromise: Promise<void>;
}

const capabilities: Partial<Capabilities> = {
  fetchByOffset: { implementation: 'iteration' },
  fetchFirst: { iterationSpeed: 'delayed', caching: 'visitedByCurrentIterator', iterateAfterDone: 'notAllowed' },
};

/**
 * A tree as one list, in which the rows below an open one follow it. The metadata of each row says where in the tree it
 * stands (`FlatRowMetadata`). Events tell of changes in the order that was last asked for.
 */
export class FlattenedTreeDataProviderView<Row = unknown> extends ProviderWrapper<unknown, Row> {
  readonly #tree: TreeDataProvider<unknown, Row>;
  readonly #expanded: BehaviorSubject<ExpandedRows>;
  #keys: KeySet;
  #open: OpenRows<Row> | undefined;
  readonly #inTurn = createTurns();

  constructor(tree: TreeDataProvider<unknown, Row>, { expanded = new ExpandedKeySet() }: { expanded?: KeySet } = {}) {
    super(tree);
    this.#tree = tree;
    this.#keys = expanded;
    this.#expanded = new BehaviorSubject({ value: expanded, completionPromise: Promise.resolve() });
  }

  getExpandedObservable(): Pick<BehaviorSubject<ExpandedRows>, 'subscribe'> {
    return this.#expanded;
  }

  /** When the rows of the new set can't be read, that of the rows on show comes back. */
  setExpanded(expanded: KeySet): void {
    this.#keys = expanded;
    const completionPromise = this.#change((open) => open.setExpanded(expanded));
    completionPromise.catch((error: unknown) => {
      Logger.error('The rows below one that was opened could not be read:', error);
      // The set before this one may have failed as well.
      if (this.#keys === expanded && this.#open) this.setExpanded(this.#open.expanded);
    });
    this.#expanded.next({ value: expanded, completionPromise });
  }

  /** -1 when it is not known. */
  async countChildren(parentKey: unknown): Promise<number> {
    const siblings = parentKey === null ? this.#tree : this.#tree.getChildDataProvider(parentKey);
    return siblings ? siblings.getTotalSize() : 0;
  }

  override fetchFirst(parameters: FetchListParameters = {}): FetchListIterable<unknown, Row> {
    return {
      [Symbol.asyncIterator]: () => {
        let open: OpenRows<Row> | undefined;
        let seen: readonly FlatItem<Row>[] = [];
        let offset = 0;
        const next = async () => {
          open ??= this.#rowsFor(parameters);
          offset = offsetAfterChange(offset, seen, open.rows);
          const { size = -1 } = parameters;
          const end = size > 0 ? offset + size : Number.POSITIVE_INFINITY;
          await open.readUntil(end);
          seen = open.rows;
          const items = seen.slice(offset, end);
          offset += items.length;
          const [data, metadata] = [items.map((item) => item.data), items.map((item) => item.metadata)];
          return {
            value: { fetchParameters: parameters, data, metadata },
            done: open.isWhole && offset >= seen.length,
          };
        };
        return { next: () => this.#inTurn(next) };
      },
    };
  }

  override fetchByOffset(parameters: FetchByOffsetParameters): Promise<FetchByOffsetResults<unknown, Row>> {
    return findByOffset(this, parameters);
  }

  /** Finds rows below closed ones too. */
  override async fetchByKeys(parameters: FetchByKeysParameters): Promise<FetchByKeysResults<unknown, Row>> {
    const found = await super.fetchByKeys(parameters);
    const shown = mapOfKeys((this.#open?.rows ?? []).map(({ metadata }) => [metadata.key, metadata]));
    const results = Array.from(
      found.results,
      ([key, item]) => [key, { ...item, metadata: shown.get(key) ?? item.metadata }] as const,
    );
    return { ...found, results: mapOfKeys(results) };
  }

  override async getTotalSize(): Promise<number> {
    return this.#open?.isWhole ? this.#open.rows.length : -1;
  }

  override getCapability<Name extends keyof Capabilities>(name: Name): Capabilities[Name] | null {
    return capabilities[name] ?? super.getCapability(name);
  }

  protected override onMutation({ remove, add, update }: MutationDetail<unknown, Row>): void {
    const { data, metadata } = update ?? {};
    if (remove || add || !data || !metadata) {
      this.onRefresh();
      return;
    }
    const changed = mapOfKeys(itemsOf({ data, metadata }).map((item) => [item.metadata.key, item.data]));
    this.#follow(async (open) =>
      open.replace((item) => {
        const { key } = item.metadata;
        return changed.has(key) ? { ...item, data: changed.get(key) ?? item.data } : item;
      }),
    );
  }

  protected override onRefresh(): void {
    this.#follow((open) => open.readAgain());
  }

  #follow(work: (open: OpenRows<Row>) => Promise<void>): void {
    this.#change(work).catch((error: unknown) => {
      Logger.warn('The rows of a tree could not be read again after a change:', error);
      this.#open = undefined;
      // Components that show them ask for them, and tell the user if that fails.
      this.dispatchEvent(new DataProviderRefreshEvent());
    });
  }

  /** Those of the last consumer, if they are kept up to date and in the order that is asked for. Changes are told of these. */
  #rowsFor(parameters: FetchListParameters): OpenRows<Row> {
    if (!this.#open || !this.hasListeners || !isSameQuery(this.#open.parameters, parameters)) {
      this.#open = new OpenRows(this.#tree, parameters, this.#keys);
    }
    return this.#open;
  }

  #change(work: (open: OpenRows<Row>) => Promise<void>): Promise<void> {
    return this.#inTurn(async () => {
      const open = this.#open;
      if (!open) return;
      const before = open.rows;
      await work(open);
      const changes = changesBetween(before, open.rows, hasOtherData);
      const detail = changes.keepsNothing ? undefined : mutationOf(changes);
      if (!detail) this.dispatchEvent(new DataProviderRefreshEvent());
      else if (!isEmpty(detail)) this.dispatchEvent(new DataProviderMutationEvent(detail));
    });
  }
}
