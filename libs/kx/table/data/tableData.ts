import { findExistingKey } from '../../collections/common/findExistingKey.ts';
import { ProviderEvents } from '../../collections/common/providerEvents.ts';
import type { LoadedBlock } from '../../collections/loading/blockLoader.ts';
import { DomScroller } from '../../collections/loading/domScroller.ts';
import { rememberItems } from '../../kernel/dom/clickPressedItem.ts';
import { findUsedControl, findUsedNode, isInUse, isTypingIn, whenLeft } from '../../kernel/dom/isFormFieldTarget.ts';
import { compareValues } from '../../kernel/equality.ts';
import { equals } from '../../kernel/keyUtils.ts';
import { Logger } from '../../kernel/logger.ts';
import { createTaskQueue } from '../../kernel/taskQueue.ts';
import { changesBetween, mutationOf } from '../../providers/array/changes.ts';
import type { DataProvider, FetchListIterator, Item, SortCriterion } from '../../providers/contract.ts';
import type { MutationDetail } from '../../providers/events.ts';
import { itemsOf } from '../../providers/iteration.ts';
import { setOfKeys } from '../../providers/keys/collections.ts';
import { KeyAwareSet } from '../../providers/keys/keyAwareSet.ts';
import { findRemovedKeys } from '../../providers/mutationParts.ts';
import { TableDataSource } from '../../providers/older/tableDataSource.ts';
import { TableDataSourceAdapter } from '../../providers/older/tableDataSourceAdapter.ts';
import { isRecord } from '../../providers/values.ts';
import { readPath } from '../body/fieldPath.ts';
import type { TableHost } from '../host.ts';
import type { DataPart } from '../parts.ts';
import type { RowRecord, TableRow } from '../rows.ts';
import { type DisplayedRows, Mutations } from './mutations.ts';

interface FirstRows {
  readonly items: readonly Item[];
  /** Continues after these rows. Undefined if there are no more. */
  readonly iterator: FetchListIterator | undefined;
  readonly sortCriteria: readonly SortCriterion[] | null | undefined;
}

const isProvider = (data: unknown): data is DataProvider => isRecord(data) && typeof data.fetchFirst === 'function';

function toProvider(data: unknown): DataProvider | undefined {
  if (data === null || data === undefined) return undefined;
  if (data instanceof TableDataSource) return new TableDataSourceAdapter(data);
  if (isProvider(data)) return data;
  throw new Error('Invalid data type specified.\nThe data must be a data provider or a table data source.');
}

/** Maximum number of consecutive refreshes that may cancel the running fetch. */
const maxCanceledFetches = 3;

/** Fetches replace all rows, so they also run if an earlier change has failed. */
const independent = { isIndependent: true };

/**
 * A replacement draws all rows again, and other changes wait for it. A refresh draws them again, too, but the user can
 * go on with the displayed rows until then. An update only moves and draws those that have changed.
 */
type FetchKind = 'replacement' | 'refresh' | 'update';

const newRowsByReason = { refresh: 'same', dataRefresh: 'refreshed', dataSort: 'sorted' } as const;

/** Fetches the rows of a table, and more of them as the user scrolls. Follows changes of the data. */
export class TableData implements DataPart {
  readonly #clientId = Symbol('table');
  readonly #mutations: Mutations;
  #source: { readonly data: unknown; readonly provider: DataProvider | undefined } | undefined;
  #events: ProviderEvents | undefined;
  /** Aborted when all rows are fetched again. */
  #fetchController = new AbortController();
  #loader: DomScroller | undefined;
  #endBlockLoading: (() => void) | undefined;
  /** The loader that is checking whether the rows fill the viewport. */
  #checkingLoader: DomScroller | undefined;
  #isRefetchQueued = false;
  #isOrderQueued = false;
  /** Runs fetches in the background one after another. */
  readonly #enqueueFetch = createTaskQueue();
  /** Whether a refresh may have changed displayed rows in place, so that they have to be drawn again. */
  #areRowsOutdated = false;
  /** Rows that the next update removes although they still exist, for example on another page. */
  readonly #leftRows = new KeyAwareSet<unknown>();
  /** Data, sort order and start index of the displayed rows. */
  #displayed:
    | { readonly data: unknown; readonly order: FirstRows['sortCriteria']; readonly firstIndex: number }
    | undefined;
  /** Whether the data has more rows than the table may display. */
  #isLimited = false;
  #hasBlockFailed = false;
  /** Changes with each replacement of all rows, which includes all earlier changes. */
  #replacement = {};
  /** Number of refreshes since the last completed fetch. */
  #canceledFetches = 0;
  /** Aborted while the table isn't on the page. */
  #resources: AbortSignal | undefined;
  isWaiting = false;

  constructor(private readonly host: TableHost) {
    this.#mutations = new Mutations(host, (key) => {
      this.#leftRows.add(key);
      this.#updateOrder();
    });
  }

  get provider(): DataProvider | undefined {
    const data = this.host.read('data');
    if (this.#source?.data !== data) {
      this.#endSource();
      this.#source = { data, provider: toProvider(data) };
    }
    return this.#source?.provider;
  }

  get isLoadMore(): boolean {
    return this.host.read('scrollPolicy') !== 'loadAll';
  }

  get hasMore(): boolean {
    return this.#loader !== undefined;
  }

  get firstIndex(): number {
    const { provider } = this;
    if (provider instanceof TableDataSourceAdapter) return provider.offset;
    // Only data providers that show one page of their rows have this method.
    const start =
      isRecord(provider) && typeof provider.getStartItemIndex === 'function' ? provider.getStartItemIndex() : 0;
    return Number(start) || 0;
  }

  get #isOtherPage(): boolean {
    return this.#displayed !== undefined && this.#displayed.firstIndex !== this.firstIndex;
  }

  connect(resources: AbortSignal): void {
    this.#resources = resources;
    resources.addEventListener('abort', () => {
      this.#stop();
      this.#endSource();
    });
  }

  async fetchFirst(
    reason: 'refresh' | 'dataRefresh' | 'dataSort',
    sortCriteria?: readonly SortCriterion[],
  ): Promise<void> {
    const { queue, parts } = this.host;
    if (reason === 'dataRefresh' && this.#isRefetchQueued) return;
    this.#isRefetchQueued = true;
    // Cancels the running fetch, which would delay the new rows. But if the data keeps changing, some fetch has to
    // finish, or rows would never be shown.
    if (reason !== 'dataRefresh' || this.#canceledFetches++ < maxCanceledFetches) this.#fetchController.abort();
    const isSameData = this.#displayed?.data === this.host.read('data');
    const kind = reason === 'dataRefresh' && isSameData ? 'refresh' : 'replacement';
    const fetch = async () => {
      this.#isRefetchQueued = false;
      if (this.#resources?.aborted) return;
      const isNewSubscription = this.#subscribe();
      const hasOtherData = this.#displayed !== undefined && this.#displayed.data !== this.host.read('data');
      const kindOfSameData = reason === 'dataRefresh' && this.#isOtherPage ? 'otherPage' : newRowsByReason[reason];
      parts.scrollPosition.handleNewRows(hasOtherData ? 'others' : kindOfSameData);
      parts.layout.notify(reason);
      const { sortedBy } = parts.sorting;
      const order = sortCriteria ?? (sortedBy && !isNewSubscription ? [sortedBy] : undefined);
      await this.#fetch(order, kind);
    };
    if (kind === 'refresh') await this.#runInBackground('refreshing the rows', fetch);
    else await queue.add(fetch, independent).catch(() => {});
  }

  /** Applies earlier changes, and then lets the user go on with the displayed rows during a fetch. */
  async #runInBackground(description: string, fetch: () => Promise<void>): Promise<void> {
    const { queue, tasks } = this.host;
    const run = () => queue.add(() => {}, independent).then(fetch);
    await this.#enqueueFetch(() => tasks.run(description, run)).catch(() => {});
  }

  fillViewport(isForced = false): void {
    void this.#fillViewport(isForced);
  }

  lookUp(keys: readonly unknown[]): Promise<readonly Item[]> | undefined {
    const { provider } = this;
    if (provider?.getCapability('fetchByKeys')?.implementation !== 'lookup') return undefined;
    return provider
      .fetchByKeys({ keys: setOfKeys(keys), scope: 'global' })
      .then(({ results }) => [...results.values()]);
  }

  /** Subscribes to changes of the data. Returns false if the table is already subscribed, or has no data. */
  #subscribe(): boolean {
    const { provider } = this;
    if (!provider || this.#events) return false;
    this.#events = new ProviderEvents(provider, {
      apply: (detail) => {
        const replacement = this.#replacement;
        this.host.queue
          .add(async () => {
            if (replacement !== this.#replacement) return;
            const needsOrder = this.#needsOrder(detail);
            await this.#mutations.apply(needsOrder ? withoutMoves(detail) : detail, this.#shownPart);
            this.#keepLimit();
            if (needsOrder) this.#updateOrder();
          })
          // A previous change has failed, so it's unknown which rows are displayed.
          .catch(() => this.fetchFirst('dataRefresh'));
      },
      // If only rows further down have changed, the scroll position stays.
      refresh: (detail) => {
        // Rendering all rows again would discard what the user is typing in one of them.
        if (this.#displayed && isTypingIn(this.host.frame.body)) {
          this.#areRowsOutdated = true;
          this.#updateOrder();
        } else void this.fetchFirst(detail?.disregardAfterKey === undefined ? 'dataRefresh' : 'refresh');
      },
    });
    return true;
  }

  get #shownPart(): DisplayedRows {
    return { mayAppend: this.#isComplete, firstIndex: this.firstIndex };
  }

  /**
   * Whether the rows have to be fetched again to find out where the changed ones belong. Providers report positions in
   * their own order, not in the one that the user has chosen.
   */
  #needsOrder({ add, update }: MutationDetail): boolean {
    const { provider } = this;
    const order = this.#displayed?.order;
    const attribute = order?.[0]?.attribute;
    const reportsDisplayedOrder =
      provider instanceof TableDataSourceAdapter || (provider && 'getPageCount' in provider);
    if (!attribute || reportsDisplayedOrder || compareValues(order, provider?.options?.implicitSort)) return false;
    const hasMoved = (key: unknown, at: number) => {
      const row = this.host.rows.get(key);
      const data = update?.data?.[at];
      // A row that wasn't displayed may have moved to the displayed ones.
      if (!row) return !this.#isComplete;
      // A row that was changed in place no longer has its previous value to compare with.
      return row.data === data || !compareValues(readPath(row.data, attribute), readPath(data, attribute));
    };
    return Boolean(add) || [...(update?.keys ?? [])].some(hasMoved);
  }

  /** Fetches the rows again, and moves only those whose position has changed. */
  #updateOrder(): void {
    if (this.#isOrderQueued || this.#isRefetchQueued) return;
    this.#isOrderQueued = true;
    void this.#runInBackground('updating the order of the rows', async () => {
      this.#isOrderQueued = false;
      // A queued fetch of all rows will bring the right order.
      if (!this.#isRefetchQueued && !this.#resources?.aborted)
        await this.#fetch(this.#displayed?.order ?? undefined, 'update');
    });
  }

  async #replaceRows({ items, iterator }: FirstRows, areOutdated: boolean): Promise<void> {
    const before = this.host.rows.all.map(({ data, metadata }) => ({ data, metadata }));
    const isUpdated = (row: Item, next: Item) =>
      (areOutdated && row.data === next.data) || !compareValues(row.data, next.data);
    const changes = changesBetween(before, items, isUpdated);
    const detail = mutationOf(changes);
    // Rows that new ones have pushed out of the loaded range still exist, and stay selected. So may rows that were
    // moved during the fetch: a response in several blocks may lack them, and the changes that follow restore them.
    const stillExists = (key: unknown) => this.#leftRows.has(key) || this.#events?.wasRemoved(key) === true;
    const hasMoved = [...(detail?.remove?.keys ?? [])].some(stillExists);
    const transient = iterator !== undefined || this.#isLimited || hasMoved;
    const applied = detail?.remove ? { ...detail, remove: { ...detail.remove, transient } } : detail;
    if (applied) await this.#mutations.apply(applied, { mayAppend: true, firstIndex: this.firstIndex });
    else await this.host.parts.body.draw(this.#recordsOf(items, 0));
  }

  /**
   * If the table displays its maximum number of rows, added rows push out the last ones, and others follow when some
   * are removed.
   */
  #keepLimit(): void {
    const { rows, parts } = this.host;
    const { maxCount } = this.#limits;
    if (this.#isLimited && rows.length < maxCount) this.#updateOrder();
    if (!this.#isLimited || rows.length <= maxCount) return;
    const edited = rows.get(parts.editing.row?.key);
    const surplus = rows.all.slice(maxCount).filter((row) => row !== edited && !isInUse(row.element));
    if (surplus.length === 0) return;
    parts.layout.notify('rowsRemoved');
    parts.body.remove(surplus);
    // The active row may be one of the removed ones.
    parts.active.resume();
  }

  #endSource(): void {
    this.#events?.destroy();
    this.#events = undefined;
    const provider = this.#source?.provider;
    if (provider instanceof TableDataSourceAdapter) provider.destroy();
    this.#source = undefined;
  }

  async #fetch(sortCriteria: readonly SortCriterion[] | undefined, kind: FetchKind): Promise<void> {
    const { queue, rows, frame, parts, table } = this.host;
    const { body, status, sorting, active, selection, layout } = parts;
    const isRefresh = kind === 'refresh';
    if (kind === 'replacement') this.#replacement = {};
    this.#stop();
    this.#fetchController = new AbortController();
    const { signal } = this.#fetchController;
    this.#events?.dropPending();
    const release = this.#events?.hold();
    const data = this.host.read('data');
    const hideLoading = kind === 'update' ? () => {} : status.showLoading(isRefresh && rows.length > 0);
    this.isWaiting = true;
    this.#hasBlockFailed = false;
    // The user may begin to type while the rows are being fetched.
    const keepsRows = () => kind === 'update' || (isRefresh && isTypingIn(frame.body));
    try {
      const first = await untilAborted(this.#readFirst(sortCriteria, keepsRows), signal);
      if (!first) return;
      const draw = async () => {
        if (signal.aborted) return;
        this.#canceledFetches = 0;
        this.isWaiting = false;
        hideLoading();
        if (isRefresh) layout.notify('dataRefresh');
        rememberItems(table);
        const items = this.#withUnfinishedRow(first.items);
        const areOutdated = isRefresh || this.#areRowsOutdated;
        this.#areRowsOutdated = false;
        if (keepsRows()) await this.#replaceRows({ ...first, items }, areOutdated);
        else {
          await body.draw(this.#recordsOf(items, 0));
          this.#mutations.redrawTypedRow();
        }
        this.#leftRows.clear();
        selection.updateIndexes();
        this.#showLimit();
        // The fields in which the user is typing stay where they are.
        if (kind === 'update' && this.#isOtherPage && layout.hasOwnScroller && !isTypingIn(frame.body))
          layout.scrollTo({ y: 0 });
        this.#displayed = { data, order: first.sortCriteria, firstIndex: this.firstIndex };
        sorting.showOrder(first.sortCriteria);
        active.resume();
        if (first.iterator) this.#loader = this.#loadFurther(first.iterator);
        release?.();
      };
      await (kind === 'replacement' ? draw() : queue.add(draw, independent));
    } catch (reason) {
      this.#keepRows(data);
      this.#reportFailure(reason, () => void this.fetchFirst('dataRefresh', sortCriteria));
    } finally {
      if (signal === this.#fetchController.signal) this.isWaiting = false;
      hideLoading();
      release?.();
    }
  }

  /** Keeps the displayed rows and their order if they can't be replaced, unless they belong to other data. */
  #keepRows(data: unknown): void {
    const { rows, parts } = this.host;
    if (this.#displayed?.data === data) {
      parts.sorting.showOrder(this.#displayed?.order);
      return;
    }
    const unfinished = this.#findUnfinishedRow();
    parts.body.remove(rows.all.filter((row) => row !== unfinished));
  }

  /** Adds the row that the user is editing if it isn't among the rows, and the application refuses its input. */
  #withUnfinishedRow(items: readonly Item[]): readonly Item[] {
    const { rows, parts } = this.host;
    const { row: edited } = parts.editing;
    if (!edited || items.some(({ metadata }) => equals(metadata.key, edited.key))) return items;
    const row = this.#findUnfinishedRow();
    return row ? items.toSpliced(rows.indexOf(row), 0, row) : items;
  }

  /**
   * Ends the edit of a row that isn't in the data, or is on another page. If that isn't possible yet, returns the row,
   * which is removed when its edit has ended.
   */
  #findUnfinishedRow(): TableRow | undefined {
    const { rows, parts } = this.host;
    const row = rows.get(parts.editing.row?.key);
    if (parts.editing.leaveMissingRow() || !row) return undefined;
    void this.#mutations.removeLater(row);
    return row;
  }

  /**
   * Reads the first rows. If `keepsRows` returns true, reads at least as many as are displayed, including the row that
   * the user is using.
   */
  async #readFirst(sortCriteria: readonly SortCriterion[] | undefined, keepsRows: () => boolean): Promise<FirstRows> {
    const { provider } = this;
    if (!provider) return { items: [], iterator: undefined, sortCriteria };
    const { fetchSize, maxCount } = this.#limits;
    const loadsAll = !this.isLoadMore;
    const size = loadsAll ? -1 : fetchSize;
    const iterator = provider.fetchFirst({ clientId: this.#clientId, size, sortCriteria })[Symbol.asyncIterator]();
    const { rows, frame, parts } = this.host;
    const typedKey = loadsAll ? undefined : rows.containing(findUsedControl(frame.body))?.key;
    const [first, ...keysToReach] = await Promise.all([
      iterator.next(),
      parts.scrollPosition.getKeyToReach(),
      // Other data may also have the row in which the user is typing.
      findExistingKey(provider, typedKey),
    ]);
    const items = [...itemsOf(first.value)];
    let { done } = first;
    // Providers with pages return a whole page at once.
    const isOnePage = 'getPageCount' in provider;
    const hasKey = (key: unknown) => key === undefined || items.some(({ metadata }) => equals(metadata.key, key));
    const getRowInUse = () => rows.containing(findUsedNode(frame.body) ?? document.activeElement);
    const hasRowsInUse = () => !keepsRows() || (items.length >= rows.length && hasKey(getRowInUse()?.key));
    const hasEnough = () =>
      loadsAll
        ? isOnePage
        : items.length >= maxCount || (keysToReach.every(hasKey) && hasKey(parts.editing.row?.key) && hasRowsInUse());
    while (!done && !hasEnough()) {
      const next = await iterator.next();
      for (const item of itemsOf(next.value)) items.push(item);
      done = next.done;
    }
    const order = first.value.fetchParameters?.sortCriteria ?? provider.options?.implicitSort;
    this.#isLimited = false;
    if (loadsAll) return { items, iterator: undefined, sortCriteria: order };
    const hasAll = done || isOnePage;
    const isFinished = hasAll || items.length >= maxCount;
    this.#isLimited = isFinished && (!hasAll || items.length > maxCount) && (await this.#hasMoreThan(maxCount));
    items.length = Math.min(items.length, maxCount);
    const rowInUse = getRowInUse();
    const keptRow = hasAll || !keepsRows() ? undefined : (rowInUse ?? rows.get(parts.editing.row?.key));
    // The row may have moved beyond the maximum. It's removed as soon as the user has left it.
    if (keptRow && !hasKey(keptRow.key)) {
      items.push(keptRow);
      if (keptRow === rowInUse) whenLeft(keptRow.element, () => this.#updateOrder());
    }
    return { items, iterator: isFinished ? undefined : iterator, sortCriteria: order };
  }

  /** Whether the last displayed row is the last one in the data. */
  get #isComplete(): boolean {
    return !this.hasMore && !this.#isLimited;
  }

  /** Also returns true if the total is unknown. */
  async #hasMoreThan(count: number): Promise<boolean> {
    const total = await this.provider?.getTotalSize().catch(() => -1);
    return total === undefined || total < 0 || total > count;
  }

  #showLimit(): void {
    this.host.parts.status.showLimit(this.#isLimited ? this.#limits.maxCount : undefined);
  }

  get #limits(): { readonly fetchSize: number; readonly maxCount: number } {
    const { fetchSize, maxCount } = this.host.read('scrollPolicyOptions') ?? {};
    return {
      fetchSize: fetchSize && fetchSize > 0 ? fetchSize : 25,
      maxCount: maxCount && maxCount > 0 ? maxCount : 500,
    };
  }

  #recordsOf(items: readonly Item[], start: number): readonly RowRecord[] {
    const first = this.firstIndex + start;
    return items.map(({ data, metadata }, at) => ({ key: metadata.key, data, metadata, index: first + at }));
  }

  #loadFurther(asyncIterator: FetchListIterator): DomScroller {
    const { parts, rows, frame, tasks } = this.host;
    const { layout, status } = parts;
    return new DomScroller(layout.scroller, this.provider, {
      asyncIterator,
      maxCount: this.#limits.maxCount,
      initialRowCount: rows.length,
      contentElement: layout.hasOwnScroller ? null : frame.table,
      fetchTrigger: 4,
      localKeyValidator: (key) => rows.get(key) !== undefined,
      beforeFetch: () => {
        if (this.#events?.isHeld) return false;
        const [release, end, hide] = [
          this.#events?.hold(),
          tasks.begin('fetching more rows'),
          status.showLoadingMore(),
        ];
        this.#endBlockLoading = () => {
          release?.();
          end();
          hide();
        };
        return true;
      },
      success: (block) => this.#appendBlock(block, false),
      error: (reason) => {
        // Without a reason, nothing has failed: the previous rows are still loading.
        if (reason !== undefined) this.#failBlock(reason);
      },
    });
  }

  #appendBlock({ value, done, maxCountLimit }: LoadedBlock, isAwaited: boolean): void {
    const { queue, rows, parts } = this.host;
    const { signal } = this.#fetchController;
    if (this.#hasBlockFailed && done && !value?.data.length) {
      // After a failure, an iterator may be done although there are more rows.
      void this.fetchFirst('refresh');
      return;
    }
    this.#hasBlockFailed = false;
    const items = value ? itemsOf(value).filter(({ metadata }) => !rows.get(metadata.key)) : [];
    const add = async () => {
      if (signal.aborted) return;
      parts.layout.notify('rowsAdded');
      if (items.length > 0) await parts.body.append(this.#recordsOf(items, rows.length), { isAwaited, signal });
      if (signal.aborted) return;
      this.#endBlockLoading?.();
      // The loader only estimates how many rows are displayed after changes.
      const { maxCount } = this.#limits;
      const isFull = maxCountLimit === true || rows.length >= maxCount;
      this.#isLimited = rows.length > maxCount || (isFull && !done && (await this.#hasMoreThan(rows.length)));
      if (signal.aborted) return;
      this.#showLimit();
      if (done || isFull) this.#stopLoading();
      this.#keepLimit();
    };
    queue.add(add).catch((reason) => this.#failBlock(reason));
  }

  /** Runs only one check at a time for the displayed rows. Each block of rows that arrives starts the next one. */
  async #fillViewport(isForced: boolean): Promise<void> {
    const loader = this.#loader;
    if (!loader || this.#checkingLoader === loader || this.#events?.isHeld) return;
    this.#checkingLoader = loader;
    try {
      const block = await loader.checkViewport(isForced);
      if (block && loader === this.#loader) this.#appendBlock(block, true);
    } catch (reason) {
      if (loader === this.#loader) this.#failBlock(reason);
    } finally {
      if (this.#checkingLoader === loader) this.#checkingLoader = undefined;
    }
  }

  #failBlock(reason: unknown): void {
    this.#hasBlockFailed = true;
    this.#endBlockLoading?.();
    this.#reportFailure(reason, () => this.fillViewport(true));
  }

  #reportFailure(reason: unknown, retry: () => void): void {
    Logger.error('Failed to load the rows of a table:', reason);
    this.host.parts.status.showFailure(retry);
  }

  #stopLoading(): void {
    this.#loader?.destroy();
    this.#loader = undefined;
  }

  #stop(): void {
    this.#fetchController.abort();
    this.#stopLoading();
    this.#endBlockLoading?.();
    this.#endBlockLoading = undefined;
  }
}

/**
 * Returns only removals and updates, because they need no positions. Rows that are removed and added have only moved.
 */
function withoutMoves(detail: MutationDetail): MutationDetail {
  const removedKeys = findRemovedKeys(detail);
  return { ...(removedKeys.length > 0 && { remove: { keys: setOfKeys(removedKeys) } }), update: detail.update };
}

/** Resolves to undefined if the signal is aborted first. */
function untilAborted<Result>(work: Promise<Result>, signal: AbortSignal): Promise<Result | undefined> {
  return new Promise((resolve, reject) => {
    signal.addEventListener('abort', () => resolve(undefined), { once: true });
    work.then(resolve, (reason) => (signal.aborted ? resolve(undefined) : reject(reason)));
  });
}
