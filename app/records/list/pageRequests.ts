import { observable } from 'kxs/kxobservable';
import { log, model, state, util } from 'vkcore';
import { isEmptyConclusive, verdictOf } from '../../shell/verdictOf.ts';
import type { RecordPage, RowSource } from './rowSource.ts';

/** Milliseconds after which users start to wonder whether anything will load. */
const slowLoadingDelay = 8000;

/** State of the list before a further page was requested. */
interface Before {
  /** Number of rows in the store. */
  readonly rows: number;
  /** Number of listed records. */
  readonly records: number;
}

interface RequestOwner {
  /** Name of the records' type, for the log. */
  readonly objectName: string;
  isWaiting(): boolean;
  /** Called with each answer that the list can use. */
  usePage(page: RecordPage): void;
  /** Called when the current request won't get any further answers. */
  handleEnd(): void;
  countCards(): number;
  countRecords(): number;
}

/** Requests the records of a list page by page, and decides which answers the list uses. */
export class PageRequests {
  /**
   * Why the list doesn't continue after the last card. Empty if the list ends there, or if the next records are
   * available. With "unsure", the device has no more records, but the server may have some.
   */
  readonly restStatus = observable<'' | 'waiting' | 'failed' | 'unknown' | 'unsure'>('');
  /** True after a long wait, because the server hangs or the connection is poor. */
  readonly isSlow = observable(false);
  /** Last answer that the list has used. */
  page: RecordPage | undefined;

  #source: RowSource | undefined;
  #stage: state.FetchStage = 'asked';
  /** ID of the previous request. The store's entry still describes that request until the current one has begun. */
  #previousRequestId: number | undefined;
  /** Undefined if the current request is for the first page. */
  #before: Before | undefined;
  #isPageDue = false;
  /**
   * True while the list is being fetched again from its first page. The old cards stay until the new answers contain as
   * many records.
   */
  #isCatchingUp = false;
  #unsubscribe = () => {};
  #slowTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly owner: RequestOwner) {}

  get source(): RowSource | undefined {
    return this.#source;
  }

  /** The source's entry in the store. */
  get entry() {
    return this.#source?.read(state.store.getState());
  }

  /** True while the answers don't contain all records that the list shows. */
  get isIncomplete(): boolean {
    return this.#isCatchingUp || this.entry?.isLoading === true;
  }

  /** True if the current request is for the first page. */
  get isFirstPage(): boolean {
    return this.#before === undefined;
  }

  /** Uses another source from now on. Doesn't request anything yet. */
  open(source: RowSource): void {
    this.replaceSource(source);
    this.#isCatchingUp = false;
    this.page = undefined;
  }

  /** Like `open`, but the cards stay until the new source answers. */
  replaceSource(source: RowSource): void {
    this.#unsubscribe();
    this.#unsubscribe = state.follow(source.read, () => this.#readEntry());
    this.#source = source;
  }

  /** Requests the first page. With `isCatchingUp`, the cards stay until the answers contain as many records. */
  fetch(isCatchingUp: boolean): void {
    this.#isCatchingUp = isCatchingUp;
    this.restStatus.value = '';
    this.isSlow.value = false;
    clearTimeout(this.#slowTimer);
    this.#slowTimer = setTimeout(() => {
      this.isSlow.value = this.owner.isWaiting();
    }, slowLoadingDelay);
    this.#start(undefined);
    this.#source?.fetch?.();
    this.#readEntry();
  }

  /** Requests the next page as soon as no other request is running. */
  loadMore(): void {
    if (!this.page?.hasMore || !this.#source?.fetchNext) return;
    this.restStatus.value = 'waiting';
    if (state.isSettled({ stage: this.#stage })) this.#fetchNext();
    else if (this.isFirstPage) this.#isPageDue = true;
  }

  /** Requests the next page if the list has no records yet, although there may be some. */
  loadMoreIfEmpty(): void {
    if (this.owner.countRecords() === 0 && this.#mayFindMore && !this.#isRestMissing) this.loadMore();
  }

  /** Returns why a list without records is empty. */
  explainEmpty(): state.Verdict {
    const isLocalOnly = this.#source?.isLocalOnly;
    if (this.#stage === 'failed' || (this.#mayFindMore && this.#isRestMissing)) {
      return verdictOf({ stage: 'failed' }, isLocalOnly);
    }
    // Waits even if the device has stored an earlier answer, since the server may have new records.
    if (this.#stage !== 'final' || this.#mayFindMore) return 'waiting';
    const { isFromServer } = this.entry ?? {};
    const data = { rows: [], isCachedAnswer: this.page?.isCachedAnswer };
    return verdictOf({ stage: 'final', isFromServer, data }, isLocalOnly);
  }

  end(): void {
    clearTimeout(this.#slowTimer);
    this.#unsubscribe();
  }

  /** True if a further page may contain records to show, although the list has filtered out all previous ones. */
  get #mayFindMore(): boolean {
    const { length = 0 } = this.page?.rows ?? {};
    return length > 0 && this.page?.hasMore === true && this.#source?.fetchNext !== undefined;
  }

  /** True if the list only contains what the device happens to have, so that the server may have more. */
  get #isUnsure(): boolean {
    const { page } = this;
    const isSure = page?.hasMore || page?.isCachedAnswer || this.entry?.isFromServer || this.#source?.isLocalOnly;
    return !isSure && !isEmptyConclusive() && Boolean(page?.rows.length);
  }

  get #isRestMissing(): boolean {
    return this.restStatus.peek() === 'unknown' || this.restStatus.peek() === 'failed';
  }

  #fetchNext(): void {
    const { data } = this.entry ?? {};
    const rows = data instanceof model.CollectionOfRows ? data.rows.length : 0;
    this.#start({ rows, records: this.owner.countRecords() });
    this.#source?.fetchNext?.();
  }

  #start(before: Before | undefined): void {
    this.#previousRequestId = this.entry?.id;
    this.#stage = 'asked';
    this.#before = before;
    this.#isPageDue = false;
  }

  #readEntry(): void {
    const { entry } = this;
    const previousStage = this.#stage;
    const isOfPreviousRequest = entry?.id !== undefined && entry.id === this.#previousRequestId;
    const stage = isOfPreviousRequest ? 'device' : (entry?.stage ?? 'asked');
    this.#stage = stage;
    if (stage === 'asked') return;
    if (stage === 'failed' && previousStage !== 'failed') {
      log.VKCoreLogger.getLogger().error(`Failed to load a list of ${this.owner.objectName}: `, entry?.error);
    }
    const page = (entry?.searchText ?? '') === (this.#source?.searchText ?? '') ? entry?.data : undefined;
    if (this.#isCatchingUp && !this.#hasCaughtUp(page)) return;
    this.#isCatchingUp = false;
    if (stage === 'device' && !page?.rows.length) return;
    if (page && page !== this.page && (stage !== 'failed' || this.page)) this.owner.usePage(page);
    if (stage !== 'device') this.#finish();
  }

  /**
   * Whether the answers contain as many records as the old cards. Requests missing pages. If these fail, the old cards
   * stay, because that's better than a shorter list.
   */
  #hasCaughtUp(page: RecordPage | undefined): boolean {
    const count = page?.rows.length ?? 0;
    const isFinal = this.#stage === 'final';
    if (count >= this.owner.countCards() || (isFinal && page?.querySuccessful && !page.hasMore)) return true;
    if (isFinal && count > (this.#before?.rows ?? 0)) this.#fetchNext();
    else if (this.#stage !== 'device') {
      this.#isCatchingUp = false;
      this.restStatus.value = '';
    }
    return false;
  }

  #finish(): void {
    if (this.#isPageDue && this.page?.hasMore) {
      this.#fetchNext();
      return;
    }
    const before = this.#before;
    const hasNoNewRows = this.page?.hasMore === true && this.page.rows.length === before?.rows;
    if (hasNoNewRows && util.Utility.isOffline()) this.restStatus.value = 'unknown';
    else if (hasNoNewRows || (this.#stage === 'failed' && before)) this.restStatus.value = 'failed';
    else this.restStatus.value = this.#isUnsure ? 'unsure' : '';
    this.owner.handleEnd();
    // If the list has filtered out all records of this page, the user still sees its end, and needs the next page.
    const count = this.owner.countRecords();
    if (count > 0 && count === before?.records && this.restStatus.peek() === '') this.loadMore();
  }
}
