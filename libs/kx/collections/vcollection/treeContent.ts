import { Logger } from '../../kernel/logger.ts';
import { createTurns } from '../../kernel/turns.ts';
import type { FetchListIterator, TreeDataProvider } from '../../providers/contract.ts';
import type { MutationDetail, RefreshDetail } from '../../providers/events.ts';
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

/** Loads the rows of a tree as one list, in which each expanded row is followed by those below it. */
export class IteratingTreeDataProviderContentHandler extends VirtualDataProviderContentHandler<TreeDataProvider> {
  /** Undefined until the first rows have come. */
  #rows: TreeRows | undefined;
  #loader: DomScroller | undefined;
  /** Reading changes where the next one begins. */
  #inTurn = createTurns();
  /** Of the run in which rows are being opened. */
  #opening: AbortSignal | undefined;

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
    this.#inTurn = createTurns();
    const rows = this.#createRows();
    try {
      await this.#read(async () => {
        const key = await this.findKeyToReach();
        do await rows.readOn(this.#blockSize);
        while (rows.hasMore && !this.isEnough(rows.shown, key));
        // Others are being read by now.
        if (signal.aborted) return;
        // What was opened or changed in the meantime went on with the rows of before.
        this.stopLoading();
        this.#rows = rows;
      });
    } catch (reason) {
      if (!signal.aborted) this.fail(reason);
    }
  }

  /** Called when other rows are expanded than before. */
  followExpanded(): void {
    this.#rows?.close();
    this.#show();
    void this.#openAll();
  }

  /** Whether the rows below an expanded one are there. */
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
    this.#show();
    void this.#openAll();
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
    return new TreeRows(this.provider, parameters, (key) => this.element.isExpanded?.(key) ?? false);
  }

  /** Reads once all earlier reading has ended, and shows what came of it. */
  #read(work: () => Promise<void>): Promise<void> {
    const { signal } = this;
    return this.#inTurn(async () => {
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
    this.element.setData({ value: rowsOf(shown), done: !hasMore, maxCountLimit });
    if (!hasMore || maxCountLimit) this.stopLoading();
    else this.#loader ??= this.#loadFurther(this.#rows);
  }

  /** The rows go their own way, since many of them may come and go with those that are above them. */
  #loadFurther(rows: TreeRows): DomScroller {
    const asyncIterator: FetchListIterator = {
      next: async () => {
        await this.#read(() => rows.readOn(Math.min(this.fetchSize, this.maxCount - rows.shown.length)));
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
        // Without a reason, it only tells that the last rows are still on their way.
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

  /** Reads what is below rows that are expanded, one after the other. */
  async #openAll(): Promise<void> {
    const { signal } = this;
    if (this.#opening === signal) return;
    this.#opening = signal;
    // A row that went in the meantime stays closed.
    const tried = new KeyAwareSet<unknown>();
    const isClosed = ({ metadata: { key, isLeaf } }: TreeRow) =>
      !isLeaf && this.element.isExpanded?.(key) && !this.isOpen(key) && !tried.has(key);
    for (let row = this.#rows?.shown.find(isClosed); row; row = this.#rows?.shown.find(isClosed)) {
      tried.add(row.metadata.key);
      const isRead = await this.#open(row.metadata.key);
      if (!isRead || signal.aborted) break;
    }
    if (this.#opening === signal) this.#opening = undefined;
  }

  async #open(key: unknown): Promise<boolean> {
    const { signal } = this;
    try {
      await this.#read(async () => this.#rows?.open(key, this.#blockSize));
      return true;
    } catch (reason) {
      if (signal.aborted) return false;
      Logger.error('The rows of a group could not be loaded:', reason);
      this.element.collapse?.(key);
      return false;
    }
  }
}
