import type { PagingModel } from '../../providers/paging/pagingModel.ts';

type Listener = (payload: unknown) => void;

/** Data that a paging control can page through. Data providers have `addEventListener`, and paging models have `on`. */
export interface PagedData extends PagingModel {
  getPageSize?(): number;
  /** Loads more rows. Only older data sources have this. */
  fetch?(options: { readonly startIndex: number; readonly pageSize: number }): Promise<unknown>;
  on?(type: never, listener: (payload: never) => unknown): unknown;
  off?(type: never, listener: (payload: never) => unknown): unknown;
  addEventListener?(type: never, listener: (event: never) => void): void;
  removeEventListener?(type: never, listener: (event: never) => void): void;
}

export function isPagedData(value: unknown): value is PagedData {
  return typeof value === 'object' && value !== null && 'setPage' in value && 'getPage' in value;
}

export const isProvider = (data: object): boolean => 'fetchFirst' in data;

const modelEvents = ['page', 'pageCount', 'add', 'remove', 'reset', 'refresh', 'sync', 'sort'];
const providerEvents = ['page', 'pageCount', 'totalsize'];

/**
 * Calls the listener with the type and payload of each event that affects the display. Returns a function that
 * unsubscribes.
 */
export function followPagedData(data: PagedData, listener: (type: string, payload: unknown) => void): () => void {
  const isFromProvider = isProvider(data);
  const [add, remove] = isFromProvider ? [data.addEventListener, data.removeEventListener] : [data.on, data.off];
  const unsubscribers = (isFromProvider ? providerEvents : modelEvents).map((type) => {
    const handler: Listener = (payload) => listener(type, payload);
    const returned: unknown = add && Reflect.apply(add, data, [type, handler]);
    // Some models wrap a listener, and return the wrapper that must be used to remove it.
    const registeredHandler = typeof returned === 'function' ? returned : handler;
    return () => remove && Reflect.apply(remove, data, [type, registeredHandler]);
  });
  return () => {
    for (const unsubscribe of unsubscribers) unsubscribe();
  };
}

/** Snapshot of the paging state of some data. */
export interface PageFacts {
  /** -1 while no page is shown. */
  readonly page: number;
  /** -1 while the total is unknown. */
  readonly pageCount: number;
  /** Number of items on a full page. */
  readonly pageSize: number;
  /** Index of the first item on the page. */
  readonly start: number;
  /** Number of items on the current page. */
  readonly count: number;
  readonly totalSize: number;
  readonly confidence: ReturnType<PagingModel['totalSizeConfidence']>;
}

export function readFacts(data: PagedData | undefined, pageSize: number): PageFacts {
  if (!data) return { page: -1, pageCount: 0, pageSize, start: 0, count: 0, totalSize: 0, confidence: 'actual' };
  const [start, end, totalSize] = [data.getStartItemIndex(), data.getEndItemIndex(), data.totalSize()];
  return {
    page: data.getPage(),
    pageCount: data.getPageCount(),
    pageSize,
    start,
    count: totalSize !== 0 && end >= 0 ? end - start + 1 : 0,
    totalSize,
    confidence: data.totalSizeConfidence(),
  };
}

/** If a page isn't full, it's the last one. */
export const isFull = ({ count, pageSize }: PageFacts): boolean => count > 0 && count >= pageSize;

export const hasPrevious = ({ page }: PageFacts): boolean => page > 0;

export function hasNext(facts: PageFacts): boolean {
  const { page, pageCount, confidence } = facts;
  if (pageCount < 0) return isFull(facts);
  return pageCount > 0 && !(page >= pageCount - 1 && confidence === 'actual');
}

export const hasLast = ({ page, pageCount, confidence }: PageFacts): boolean =>
  pageCount > 0 && page < pageCount - 1 && confidence === 'actual';
