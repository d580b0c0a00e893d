import type { DataProvider, Item } from '../../../providers/contract.ts';
import type { ItemMaker } from '../level.ts';
import type { ListHost } from '../listHost.ts';
import type { ListItem } from '../listItems.ts';

/** Fills a list from one kind of data. */
export interface ContentHandler {
  /** Whether rows can have children. */
  readonly isHierarchical: boolean;
  /** False while rows are being fetched. */
  readonly isReady: boolean;
  /** Source of the rows. Undefined if they come from markup. */
  readonly provider?: DataProvider | undefined;
  /** Whether scrolling down loads more rows. */
  readonly hasMore: boolean;
  /** Returns whether a row can have children. Only trees have this method. */
  isGroup?(row: Item): boolean;
  start(): void;
  /** Loads more rows if there is room for them. */
  checkViewport(): void;
  /**
   * Puts the rows of a group into its list. Returns false if they are no longer needed, or if loading them failed. The
   * user sees the error.
   */
  expand(group: ListItem): Promise<boolean>;
  destroy(): void;
}

/**
 * Ends a loading state. Pass true if the rows have arrived, and nothing if loading failed or was aborted. Calling it
 * again has no effect.
 */
export type EndLoading = (hasArrived?: boolean) => void;

/** Gives a content handler access to its list. */
export interface ContentOwner {
  readonly host: ListHost;
  readonly maker: ItemMaker;
  readonly scroller: HTMLElement;
  /** Loads everything that's needed to draw rows. */
  prepare(): Promise<void>;
  /** Returns the key of the row that the first fetch must include, because the list will scroll to it. */
  getScrollToKey(): Promise<unknown>;
  /** Called when all rows are fetched again. */
  handleRefresh(): void;
  /** Called whenever rows have been rendered. */
  handleRendered(): void;
  /** Shows that rows are loading, if that takes long. Returns a function that ends it. */
  showLoading(): EndLoading;
  /** Like `showLoading`, for the rows of a group. */
  showLoadingIn(list: HTMLElement): EndLoading;
  /**
   * Called when the rows of a group were removed because they are outdated. Fetches them again if the group was
   * expanded.
   */
  reopen(group: ListItem): void;
  showFailure(retry: () => void): void;
  /** Called when the rows of a group couldn't be loaded. */
  showFailureOf(group: ListItem): void;
  /** Returns the rows to show in a list. Throws if they can't be shown. */
  getRowsToShow?(rows: readonly Item[], list: HTMLElement): readonly Item[];
  /**
   * Called when the last row of a group was removed. The group then becomes an ordinary row. Without this method, it
   * remains a group.
   */
  handleEmptied?(group: ListItem): void;
}
