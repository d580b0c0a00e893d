import { equals } from '../../kernel/keyUtils.ts';
import { Logger } from '../../kernel/logger.ts';
import type { DataProvider, Item } from '../../providers/contract.ts';
import type { MutationDetail, RefreshDetail } from '../../providers/events.ts';
import { findRemovedKeys } from '../../providers/mutationParts.ts';
import { BusyTasks } from '../common/busyTasks.ts';
import { findExistingKey } from '../common/findExistingKey.ts';
import { ProviderEvents } from '../common/providerEvents.ts';
import { findScroller } from '../common/scroller.ts';
import type { RenderedData, RowsAndMetadata } from './renderedData.ts';

export type ScrollPolicy = 'loadAll' | 'loadMoreOnScroll';

export interface ScrollPolicyOptions {
  readonly fetchSize?: number | null | undefined;
  readonly maxCount?: number | null | undefined;
  readonly scroller?: HTMLElement | string | null | undefined;
}

/** The element that shows the rows of a content handler. */
export interface CollectionElement {
  /** Null until the first rows have been loaded. */
  getData(): RenderedData | null;
  setData(data: RenderedData): void;
  /** If `update` returns undefined, nothing changes. */
  updateData(update: (shown: RenderedData) => RenderedData | undefined): void;
  /** Whether loaded rows still have to be drawn. No more rows are loaded until they are. */
  isDrawing?(): boolean;
  /** Returns the key of the row that the first fetch must include, because the element will scroll to it. */
  getKeyToReach?(): unknown;
  /** Returns the key of the row in which the user is typing, or that they are pressing. */
  getUsedKey?(): unknown;
  /** Call this with the keys of rows that were removed from the data. */
  forgetInput(keys: readonly unknown[]): void;
  /** Calls back when the user has left that row. */
  whenUsedRowLeft?(callback: () => void): void;
  /** Only for trees. */
  isExpanded?(key: unknown): boolean;
  /** Called when the children of a row couldn't be loaded. */
  collapse?(key: unknown): void;
}

export const noRows: RowsAndMetadata = { data: [], metadata: [] };

const positiveOr = (value: number | null | undefined, otherwise: number) => (value && value > 0 ? value : otherwise);

export function rowsOf(items: readonly Item[]): RowsAndMetadata {
  return { data: items.map(({ data }) => data), metadata: items.map(({ metadata }) => metadata) };
}

/** Loads the rows of a virtual-DOM collection, and follows the provider's events. The element draws the rows. */
export abstract class VirtualDataProviderContentHandler<Provider extends DataProvider = DataProvider> {
  protected readonly clientId = Symbol('virtual collection');
  protected readonly fetchSize: number;
  protected readonly maxCount: number;
  protected readonly scroller: HTMLElement;
  readonly #events: ProviderEvents;
  readonly #tasks: BusyTasks;
  readonly #endCallbacks = new Set<() => void>();
  #fetchAbort = new AbortController();

  constructor(
    /** Its first child contains the rows. */
    private readonly root: HTMLElement,
    protected readonly provider: Provider,
    protected readonly element: CollectionElement,
    private readonly scrollPolicy: ScrollPolicy,
    { fetchSize, maxCount, scroller }: ScrollPolicyOptions,
  ) {
    this.fetchSize = positiveOr(fetchSize, 25);
    this.maxCount = positiveOr(maxCount, 500);
    this.scroller = findScroller(root, scroller);
    this.#tasks = new BusyTasks(root);
    this.#events = new ProviderEvents(provider, {
      apply: (detail) => {
        if (!detail.remove?.transient) element.forgetInput(findRemovedKeys(detail));
        this.applyEvent(detail);
      },
      refresh: (detail) => this.refresh(detail),
      check: (missing) => void this.reload(missing),
    });
  }

  /** Fetches all rows again, at least as many as are shown now. */
  abstract fetchRows(): Promise<void>;
  protected abstract applyEvent(detail: MutationDetail): void;
  /** Returns false if all rows have to be fetched again to get more. */
  protected abstract loadMore(): boolean;
  protected abstract stopLoading(): void;

  protected refresh(_detail: RefreshDetail | undefined): void {
    void this.fetchRows();
  }

  /** Called when rows have moved during a fetch. Up to `missing` rows may be missing at the end. */
  protected async reload(_missing: number): Promise<void> {
    await this.fetchRows();
  }

  /** Whether no rows are being fetched or drawn. */
  isReady(): boolean {
    return !this.#events.isHeld && !this.element.isDrawing?.();
  }

  /** Loads more rows if the user can see the place where they will appear. */
  checkViewport(): void {
    const shown = this.element.getData();
    if (!shown || shown.error !== undefined || !this.isReady()) return;
    if (!shown.done && !shown.maxCountLimit && this.isEndVisible) this.loadMore();
  }

  /** Called when the element has drawn other rows than before. */
  postRender(): void {
    this.checkViewport();
  }

  /** Tries again after a failure. */
  retry(): void {
    this.element.updateData(({ error: _error, ...shown }) => shown);
    if (!this.loadMore()) void this.fetchRows();
  }

  destroy(): void {
    // Comes first, because `#stop` would apply pending changes to an element that no longer shows these rows.
    this.#events.destroy();
    this.#stop();
  }

  protected get isLoadingAll(): boolean {
    return this.scrollPolicy === 'loadAll';
  }

  /** An invisible collection loads no more rows. */
  protected get isVisible(): boolean {
    return this.root.getClientRects().length > 0;
  }

  /** Distance from the top of the scrollable area to the end of the rows, in pixels. */
  protected get end(): number {
    return this.#endInView + this.scroller.scrollTop;
  }

  /** False if the end is above the view. Rows that are added there would push away the visible content. */
  protected get isEndVisible(): boolean {
    const end = this.#endInView;
    return this.isVisible && end > -1 && end < this.scroller.clientHeight;
  }

  get #endInView(): number {
    const rows = this.root.firstElementChild ?? this.root;
    const isPage = this.scroller === document.documentElement || this.scroller === document.body;
    const top = isPage ? 0 : this.scroller.getBoundingClientRect().top + this.scroller.clientTop;
    return rows.getBoundingClientRect().bottom - top;
  }

  /** Undefined if the provider no longer has the row. */
  protected findKeyToReach(): Promise<unknown> {
    return findExistingKey(this.provider, this.element.getKeyToReach?.() ?? this.element.getUsedKey?.());
  }

  /**
   * Whether the user is typing in a row that has moved behind the loaded ones, or pressing it. All rows up to there have
   * to be fetched, or the input would be lost.
   */
  protected hasUsedRowLeft(items: readonly Item[], { add }: MutationDetail): boolean {
    const key = this.element.getUsedKey?.();
    const isUsedKey = (each: unknown) => equals(each, key);
    return (
      key !== undefined && [...(add?.keys ?? [])].some(isUsedKey) && !items.some((item) => isUsedKey(item.metadata.key))
    );
  }

  /**
   * Whether the first fetch is complete: it contains at least as many rows as before, and the row with the requested
   * key.
   */
  protected isEnough(items: readonly Item[], key: unknown): boolean {
    const count = Math.min(this.element.getData()?.value.data.length ?? 0, this.maxCount);
    if (items.length < count) return false;
    return items.length >= this.maxCount || key === undefined || items.some((item) => equals(item.metadata.key, key));
  }

  /** Aborts when all rows are fetched again, or are no longer needed. */
  protected get signal(): AbortSignal {
    return this.#fetchAbort.signal;
  }

  /** Call this before all rows are fetched again. */
  protected restart(): AbortSignal {
    this.#stop();
    this.#events.dropPending();
    this.#fetchAbort = new AbortController();
    return this.signal;
  }

  /** Marks the element as busy and holds back changes to the rows, until the returned function is called. */
  protected begin(description: string): () => void {
    const [release, endTask] = [this.#events.hold(), this.#tasks.begin(description)];
    const end = () => {
      this.#endCallbacks.delete(end);
      release();
      endTask();
    };
    this.#endCallbacks.add(end);
    return end;
  }

  /** Reports a failure. Loaded rows stay visible. */
  protected fail(reason: unknown): void {
    if (this.signal.aborted) return;
    Logger.error('Failed to load the rows of a list:', reason);
    if (this.element.getData()) this.element.updateData((shown) => ({ ...shown, error: reason }));
    else this.element.setData({ value: noRows, done: true, error: reason });
  }

  #stop(): void {
    this.#fetchAbort.abort();
    this.#events.forgetMoves();
    this.stopLoading();
    for (const end of [...this.#endCallbacks]) end();
  }
}
