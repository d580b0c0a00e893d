import { equals } from '../../kernel/keyUtils.ts';
import { Logger } from '../../kernel/logger.ts';
import { createTaskQueue } from '../../kernel/taskQueue.ts';
import type { FetchListIterator, Item, TreeDataProvider } from '../../providers/contract.ts';
import type { MutationDetail, RefreshDetail } from '../../providers/events.ts';
import { itemsOf } from '../../providers/iteration.ts';
import { KeyAwareSet } from '../../providers/keys/keyAwareSet.ts';
import { DomScroller } from '../loading/domScroller.ts';
import {
  type CollectionElement,
  noRows,
  rowsOf,
  type ScrollPolicy,
  type ScrollPolicyOptions,
  VirtualDataProviderContentHandler,
} from './contentHandler.ts';
import { type TreeRow, TreeRows } from './treeRows.ts';

/** Loads the rows of a tree as one list, in which each expanded row is followed by its children. */
export class IteratingTreeDataProviderContentHandler extends VirtualDataProviderContentHandler<TreeDataProvider> {
  /** Undefined until the first rows have been loaded. */
  #rows: TreeRows | undefined;
  #loader: DomScroller | undefined;
  /** Runs reads one after another, because each one changes where the next begins. */
  #enqueue = createTaskQueue();
  /** Signal of the fetch for which rows are being expanded. */
  #openingSignal: AbortSignal | undefined;
  /** Keys of rows whose children are about to be read. More requests for them would only make the others wait. */
  #queued = new KeyAwareSet<unknown>();
  /** Keys of rows that `#openAll` has tried to expand. It must not try removed rows again. */
  #tried = new KeyAwareSet<unknown>();
  /**
   * Row that the user is in, although it has moved to a closed group, and the rows that were above it. It stays there
   * until the user leaves it.
   */
  #held: { readonly row: Item; readonly above: readonly Item[] } | undefined;

  constructor(
    root: HTMLElement,
    provider: TreeDataProvider,
    element: CollectionElement,
    scrollPolicy: ScrollPolicy,
    options: ScrollPolicyOptions,
  ) {
    super(root, provider, element, scrollPolicy, options);
    void this.fetchRows();
  }

  override async fetchRows(): Promise<void> {
    const signal = this.restart();
    this.#enqueue = createTaskQueue();
    this.#queued = new KeyAwareSet();
    const rows = this.#createRows();
    try {
      await this.#read(async () => {
        const key = await this.findKeyToReach();
        do await rows.showMore(this.#blockSize);
        while (rows.hasMore && !this.isEnough(rows.shown, key));
        if (signal.aborted) return;
        // Changes in the meantime may have started a loader for the old rows.
        this.stopLoading();
        this.#rows = rows;
      });
      // Rows may have been expanded after they were read.
      void this.#openAll();
    } catch (reason) {
      if (!signal.aborted) this.fail(reason);
    }
  }

  /** Call this when rows were expanded or collapsed. */
  updateExpanded(): void {
    this.#rows?.close();
    this.#tried = new KeyAwareSet();
    this.#show();
    void this.#openAll();
  }

  /** Whether the children of an expanded row are loaded. */
  isOpen(key: unknown): boolean {
    return this.#rows?.isOpen(key) ?? false;
  }

  protected override refresh(detail: RefreshDetail | undefined): void {
    if (!detail?.keys) {
      void this.fetchRows();
      return;
    }
    for (const key of detail.keys) if (this.isOpen(key)) void this.#open(key);
  }

  protected override applyEvent(detail: MutationDetail): void {
    this.#rows?.apply(detail);
    if (this.#rows && this.hasUsedRowLeft(this.#rows.shown, detail) && !this.#holdUsedRow(detail)) {
      void this.fetchRows();
      return;
    }
    this.#show();
    void this.#openAll();
  }

  /** Returns false if the user's row is in an open group, below the loaded rows. */
  #holdUsedRow({ add }: MutationDetail): boolean {
    const usedKey = this.element.getUsedKey?.();
    const isUsedKey = (key: unknown) => equals(key, usedKey);
    const parentKey = add?.parentKeys?.[[...add.keys].findIndex(isUsedKey)] ?? null;
    if (parentKey === null || this.element.isExpanded?.(parentKey)) return false;
    const rows = itemsOf(this.element.getData()?.value ?? noRows);
    const index = rows.findIndex(({ metadata }) => isUsedKey(metadata.key));
    const row = rows[index];
    if (!row) return false;
    this.#held = { row, above: rows.slice(0, index) };
    this.element.whenUsedRowLeft?.(() => {
      this.#held = undefined;
      if (!this.signal.aborted) this.#show();
    });
    return true;
  }

  /** Includes the row that the user is in. */
  #withHeldRow(rows: readonly Item[]): readonly Item[] {
    const indexOf = ({ metadata }: Item) => rows.findIndex((row) => equals(row.metadata.key, metadata.key));
    if (!this.#held || indexOf(this.#held.row) >= 0) return rows;
    const previous = this.#held.above.findLast((row) => indexOf(row) >= 0);
    return rows.toSpliced(previous ? indexOf(previous) + 1 : 0, 0, this.#held.row);
  }

  protected override loadMore(): boolean {
    void this.#loadBlock();
    return this.#loader !== undefined;
  }

  protected override stopLoading(): void {
    this.#loader?.destroy();
    this.#loader = undefined;
  }

  get #blockSize(): number {
    return this.isLoadingAll ? Number.POSITIVE_INFINITY : this.fetchSize;
  }

  #createRows(): TreeRows {
    const parameters = { clientId: this.clientId, size: this.isLoadingAll ? -1 : this.fetchSize };
    const { signal } = this;
    return new TreeRows(
      this.provider,
      parameters,
      (key) => this.element.isExpanded?.(key) ?? false,
      (key, reason) => {
        if (!signal.aborted) this.#failGroup(key, reason);
      },
    );
  }

  /** Waits until all earlier reads have ended, then reads and shows the result. */
  #read(work: () => Promise<void>): Promise<void> {
    const { signal } = this;
    return this.#enqueue(async () => {
      if (signal.aborted) return;
      const end = this.begin('call next on iterator');
      try {
        await work();
        if (!signal.aborted) this.#show();
      } finally {
        end();
      }
    });
  }

  #show(): void {
    if (!this.#rows) return;
    const { shown, hasMore } = this.#rows;
    const maxCountLimit = !this.isLoadingAll && hasMore && shown.length >= this.maxCount;
    this.element.setData({ value: rowsOf(this.#withHeldRow(shown)), done: !hasMore, maxCountLimit });
    if (!hasMore || maxCountLimit) this.stopLoading();
    else this.#loader ??= this.#createLoader(this.#rows);
  }

  /**
   * Uses the scroller only to decide when to load. It can't count the rows, because many may be added or removed with
   * their parent.
   */
  #createLoader(rows: TreeRows): DomScroller {
    const asyncIterator: FetchListIterator = {
      next: async () => {
        await this.#read(() => rows.showMore(Math.min(this.fetchSize, this.maxCount - rows.shown.length)));
        return { value: { ...noRows, fetchParameters: {} }, done: !rows.hasMore };
      },
    };
    return new DomScroller(this.scroller, undefined, {
      asyncIterator,
      maxCount: Number.POSITIVE_INFINITY,
      isOverflow: () => !this.isEndVisible,
      beforeFetch: (_position, isViewportCheck) =>
        this.isReady() && this.isVisible && (!isViewportCheck || this.isEndVisible),
      error: (reason) => {
        // Called without a reason when the user reaches the end while the last rows are being fetched. That's no error.
        if (reason !== undefined) this.fail(reason);
      },
    });
  }

  async #loadBlock(): Promise<void> {
    try {
      await this.#loader?.checkViewport();
    } catch (reason) {
      this.fail(reason);
    }
  }

  /** Loads the children of all expanded rows, one row after another. */
  async #openAll(): Promise<void> {
    const { signal } = this;
    if (this.#openingSignal === signal) return;
    this.#openingSignal = signal;
    this.#tried = new KeyAwareSet();
    const isClosed = ({ metadata: { key, isLeaf } }: TreeRow) =>
      !isLeaf && this.element.isExpanded?.(key) && !this.isOpen(key) && !this.#tried.has(key);
    for (let row = this.#rows?.shown.find(isClosed); row; row = this.#rows?.shown.find(isClosed)) {
      this.#tried.add(row.metadata.key);
      await this.#open(row.metadata.key);
      if (signal.aborted) break;
    }
    if (this.#openingSignal === signal) this.#openingSignal = undefined;
  }

  async #open(key: unknown): Promise<void> {
    const { signal } = this;
    const queued = this.#queued;
    if (queued.has(key)) return;
    queued.add(key);
    try {
      await this.#read(async () => {
        queued.delete(key);
        await this.#rows?.open(key, this.#blockSize);
      });
    } catch (reason) {
      if (!signal.aborted) this.#failGroup(key, reason);
    }
  }

  #failGroup(key: unknown, reason: unknown): void {
    Logger.error('Failed to load the rows of a group:', reason);
    this.element.collapse?.(key);
  }
}
