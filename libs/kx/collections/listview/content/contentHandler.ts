import type { DataProvider, Item } from '../../../providers/contract.ts';
import type { ItemMaker } from '../level.ts';
import type { ListHost } from '../listHost.ts';
import type { ListItem } from '../listItems.ts';

/** Fills a list from one kind of data. */
export interface ContentHandler {
  /** Whether rows can have others below them. */
  readonly isHierarchical: boolean;
  /** False while rows are on their way. */
  readonly isReady: boolean;
  /** What the rows come from, unless that is markup. */
  readonly provider?: DataProvider | undefined;
  /** Whether more rows come when the user scrolls on. */
  readonly hasMore: boolean;
  start(): void;
  /** Loads more rows where there is room for them. */
  checkViewport(): void;
  /** Puts the rows of a group into its list. False when that failed, which the user is told. */
  expand(group: ListItem): Promise<boolean>;
  destroy(): void;
}

/** Called with true when the rows have come, and without when they failed or are not wanted any more. Calling it again does nothing. */
export type EndLoading = (haveCome?: boolean) => void;

/** What a content handler needs of its list. */
export interface ContentOwner {
  readonly host: ListHost;
  readonly maker: ItemMaker;
  readonly scroller: HTMLElement;
  /** Loads what the rows are drawn with. */
  prepare(): Promise<void>;
  /** The row that the first fetch has to reach, because the list is to be scrolled to it. */
  getScrollToKey(): Promise<unknown>;
  /** All rows are fetched again. */
  handleRefresh(): void;
  /** Called whenever some rows stand in their places. */
  handleRendered(): void;
  /** Shows that rows are on their way, if they take long. Returns a function that ends it. */
  showLoading(): EndLoading;
  /** The same for the rows of a group. */
  showLoadingIn(list: HTMLElement): EndLoading;
  /** Called when the rows of a group are gone. Fetches them again if it was open. */
  reopen(group: ListItem): void;
  showFailure(retry: () => void): void;
  /** Called when the rows of a group could not be loaded. */
  showFailureOf(group: ListItem): void;
  /** Returns those of the rows for a list that are shown. Throws where they can't be. */
  choose?(rows: readonly Item[], list: HTMLElement): readonly Item[];
  /** Called when the last row of a group is gone. Without it, such groups stay as they are; with it, they are groups no more. */
  handleEmptied?(group: ListItem): void;
}
