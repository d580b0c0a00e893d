import { batch, observable, unwrap } from 'kxs/kxobservable';
import { log, model, state, util } from 'vkcore';
import { followNetwork } from '../../shell/followNetwork.ts';
import { followSent } from '../../shell/followSent.ts';
import { verdictOf } from '../../shell/verdictOf.ts';
import type { ItemKey } from '../../templates/findItems.ts';
import { rowOf, type ShownRecord } from '../../templates/record.ts';
import { Throttle } from '../throttle.ts';
import { pageSize } from './listScrollHelper.ts';
import { type CardOptions, RecordCards } from './recordCards.ts';
import { RenderWindow, type WindowSizes } from './renderWindow.ts';
import type { RecordPage, RowSource } from './rowSource.ts';

export interface ListOptions extends CardOptions {
  /** Selects and sorts the source's records. */
  arrange?(records: readonly ShownRecord[]): readonly ShownRecord[];
  /** Called for each answer that the list uses. */
  onAnswer?(page: RecordPage): void;
  /** For cards that are lower than usual, or shorter pages. */
  readonly windowSizes?: WindowSizes;
}

/** How far the user has scrolled, to restore it when they return. */
export interface ListReach {
  readonly topIndex: number;
  /**
   * Rows that were shown while the list was being refreshed. Until that's finished, the store only has the first pages.
   */
  readonly shown?: RecordPage | undefined;
}

/** Minimum time between drawing two answers, in milliseconds. */
const drawingPause = 300;

/** Number of cards that are created at a time while the user is scrolling. More would make slow phones stutter. */
const cardsAtOnce = 2;

/** Milliseconds between creating these cards, which a phone needs to draw them. */
const creationInterval = 16;

/** Milliseconds after which users start to wonder whether anything will load. */
const slowLoadingDelay = 8000;

/** Shows the records of a source as cards, as far as the user has scrolled, and fetches further pages. */
export class RecordList {
  readonly cards: RecordCards;
  /** While this is "waiting", the cards may still belong to the previous source. */
  readonly status = observable<state.Verdict>('waiting');
  /**
   * Why the list doesn't continue after the last card. Empty if the list ends there, or if the next records are
   * available.
   */
  readonly restStatus = observable<'' | 'waiting' | 'failed' | 'unknown'>('');
  /** Number of records in the first answers. The server may have more. */
  readonly foundCount = observable({ count: 0, hasMore: false });
  /** True after a long wait, because the server hangs or the connection is poor. */
  readonly isSlow = observable(false);

  #source: RowSource | undefined;
  #window: RenderWindow;
  #stage: state.FetchStage = 'asked';
  /**
   * ID of the previous request. Until the current one has begun, the store's entry still describes the previous one.
   */
  #previousRequestId: number | undefined;
  /** Last accepted answer, and the records from it that are listed. */
  #page: RecordPage | undefined;
  #records: readonly ShownRecord[] = [];
  /**
   * If the current request is for a further page: the number of rows in the store before it, and how many records were
   * listed.
   */
  #rowsBeforePage: number | undefined;
  #recordsBeforePage = 0;
  #isPageDue = false;
  /**
   * True if the user has reached the end while an answer was waiting to be drawn. If that answer adds no card, nothing
   * else reports the end again.
   */
  #isEndReached = false;
  /** True if the cards belong to the current source. */
  #isDrawn = false;
  /**
   * True while the list is being fetched again from its first page. The old cards stay until the new answers contain as
   * many records.
   */
  #isCatchingUp = false;
  #wasOnline = util.Utility.isOnline();
  #processedWrites: state.State['ptq']['processed'] = state.store.getState().ptq.processed;

  readonly #saves = new Set<{ readonly row: model.Row }>();
  readonly #drawing = new Throttle(() => this.#draw(), drawingPause);
  readonly #unsubscribers: readonly (() => void)[];
  #unsubscribeFromSource = () => {};
  #slowTimer: ReturnType<typeof setTimeout> | undefined;
  #growthTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly options: ListOptions) {
    this.cards = new RecordCards(options);
    this.#window = new RenderWindow(0, options.windowSizes);
    this.#unsubscribers = [
      followNetwork((hasSignedInAgain) => this.#followNetwork(hasSignedInAgain)),
      // Refreshes after queued writes were sent. An answer that the server gave between two of them doesn't include the
      // second one.
      followSent(() => this.#source && this.refresh()),
      state.follow(
        ({ ptq }) => ptq.processed?.[options.objectName],
        () => this.#replaceWrittenRecords(state.store.getState().ptq.processed),
      ),
    ];
  }

  get reach(): ListReach {
    const isIncomplete = this.#isCatchingUp || this.#entry?.isLoading;
    return { topIndex: this.#window.currentTopItemIndex, shown: isIncomplete ? this.#page : undefined };
  }

  /** The rows as the store has them, for writes that return them to the store. */
  get collection(): model.CollectionOfRows | undefined {
    const data = this.#entry?.data;
    return data instanceof model.CollectionOfRows ? data : undefined;
  }

  findRow(key: ItemKey | undefined): model.Row | undefined {
    const record = this.findRecord(key);
    return record && rowOf(record);
  }

  findRecord(key: ItemKey | undefined): ShownRecord | undefined {
    const value = unwrap(key?.value);
    if (!key || value === undefined) return undefined;
    return this.#records.find((record) => (rowOf(record)?.get(key.name) ?? record.currentValues[key.name]) === value);
  }

  /**
   * Keeps the changed row on its card while it's being saved, because answers that arrive in the meantime don't include
   * the change.
   */
  async keepUntilSaved(row: model.Row, saving: Promise<unknown>): Promise<void> {
    const save = { row };
    this.#saves.add(save);
    await saving.finally(() => {
      if (this.#saves.delete(save) && this.#page) this.#usePage(this.#page);
    });
  }

  /** Shows another source, beginning at the top. */
  open(source: RowSource): void {
    this.#subscribeTo(source, 0);
    this.#isCatchingUp = false;
    this.status.value = 'waiting';
    this.#fetch();
  }

  /** Immediately shows what is still stored of a source, as far as the user had scrolled, and then refreshes it. */
  resume(source: RowSource, { topIndex, shown }: ListReach): void {
    const { data, isLoading } = source.read(state.store.getState()) ?? {};
    const stored = isLoading ? undefined : data;
    const rowsToShow = shown && shown.rows.length > (stored?.rows.length ?? 0) ? shown : stored;
    if (!rowsToShow?.rows.length) {
      this.open(source);
      return;
    }
    this.#subscribeTo(source, topIndex);
    this.#usePage(rowsToShow);
    this.refresh();
  }

  /** Fetches the records again, and keeps the user's position. */
  refresh(): void {
    this.#isCatchingUp = this.status.peek() === 'shown';
    if (!this.#isCatchingUp) this.status.value = 'waiting';
    this.#fetch();
  }

  /** Call this when `arrange` selects or sorts the records in another way. */
  rearrange(): void {
    if (this.#page) this.#usePage(this.#page);
  }

  /**
   * Called when the user wants to retry. Also asks the search service, which is otherwise not used again after a
   * failure.
   */
  tryAgain(): void {
    util.Utility.setElasticServerAvailable();
    if (this.status.peek() === 'shown') this.#loadMore();
    else this.refresh();
  }

  /** Called with the scroll offset in pixels. The list gets one step longer, however far the user has scrolled. */
  scrolledTo(offset: number): void {
    if (this.status.peek() === 'shown' && this.#window.isStepDue(offset)) this.#step();
  }

  /**
   * Called when the user is about to see the last card. With low cards or tall screens, this happens before the offset
   * shows it.
   */
  reachedEnd(): void {
    this.#isEndReached = this.#drawing.isDue;
    if (this.status.peek() !== 'shown' || this.#isEndReached || this.#growthTimer) return;
    if (this.cards.items.peek().length < this.#records.length) this.#step();
    else if (this.restStatus.peek() === '') this.#loadMore();
  }

  end(): void {
    this.#saves.clear();
    clearTimeout(this.#slowTimer);
    clearTimeout(this.#growthTimer);
    this.#drawing.cancel();
    this.#unsubscribeFromSource();
    for (const unsubscribe of this.#unsubscribers) unsubscribe();
    this.cards.end();
  }

  get #entry() {
    return this.#source?.read(state.store.getState());
  }

  #subscribeTo(source: RowSource, topIndex: number): void {
    this.#unsubscribeFromSource();
    this.#unsubscribeFromSource = state.follow(source.read, () => this.#readEntry());
    this.#source = source;
    this.#window = new RenderWindow(topIndex, this.options.windowSizes);
    this.#page = undefined;
    this.#isEndReached = false;
    this.#isDrawn = false;
    clearTimeout(this.#growthTimer);
    this.#growthTimer = undefined;
    this.#drawing.cancel();
  }

  #fetch(): void {
    this.restStatus.value = '';
    this.isSlow.value = false;
    clearTimeout(this.#slowTimer);
    this.#slowTimer = setTimeout(() => {
      this.isSlow.value = this.status.peek() === 'waiting';
    }, slowLoadingDelay);
    this.#startRequest(undefined);
    this.#source?.fetch?.();
    this.#readEntry();
  }

  /** Fetches the next page as soon as no other request is running. */
  #loadMore(): void {
    if (!this.#page?.hasMore || !this.#source?.fetchNext) return;
    this.restStatus.value = 'waiting';
    if (state.isSettled({ stage: this.#stage })) this.#fetchNext();
    else if (this.#rowsBeforePage === undefined) this.#isPageDue = true;
  }

  #fetchNext(): void {
    this.#startRequest(this.collection?.rows.length ?? 0);
    this.#recordsBeforePage = this.#records.length;
    this.#source?.fetchNext?.();
  }

  #startRequest(rowsBeforePage: number | undefined): void {
    this.#previousRequestId = this.#entry?.id;
    this.#stage = 'asked';
    this.#rowsBeforePage = rowsBeforePage;
    this.#isPageDue = false;
  }

  #step(): void {
    const isPageDue = this.#window.step();
    // Browsers report scrolling while they prepare a frame, which creating cards would delay.
    this.#growthTimer ??= setTimeout(() => this.#grow());
    if (isPageDue) this.#loadMore();
  }

  #grow(): void {
    clearTimeout(this.#growthTimer);
    this.#growthTimer = undefined;
    // The rows that are waiting to be drawn may differ from those of the cards.
    if (this.#drawing.isDue) return;
    const rows = this.#rowsToRender().slice(this.cards.items.peek().length);
    if (rows.length > 0) this.cards.add(rows.slice(0, cardsAtOnce));
    if (rows.length > cardsAtOnce) this.#growthTimer = setTimeout(() => this.#grow(), creationInterval);
  }

  #readEntry(): void {
    const entry = this.#entry;
    const previousStage = this.#stage;
    const isOfPreviousRequest = entry?.id !== undefined && entry.id === this.#previousRequestId;
    const stage = isOfPreviousRequest ? 'device' : (entry?.stage ?? 'asked');
    this.#stage = stage;
    if (stage === 'asked') return;
    if (stage === 'failed' && previousStage !== 'failed') {
      log.VKCoreLogger.getLogger().error(`Failed to load a list of ${this.options.objectName}: `, entry?.error);
    }
    const page = (entry?.searchText ?? '') === (this.#source?.searchText ?? '') ? entry?.data : undefined;
    if (this.#isCatchingUp && !this.#hasCaughtUp(page)) return;
    this.#isCatchingUp = false;
    if (this.#stage === 'device' && !page?.rows.length) return;
    if (page && page !== this.#page && (stage !== 'failed' || this.#page)) {
      if (page instanceof model.CollectionOfRows) this.#keepNewRecords(page);
      this.#usePage(page);
    }
    if (this.#stage !== 'device') this.#finishRequest();
  }

  /**
   * The device's answer may be older than a new record that already has a card. Keeps that card until the server
   * answers.
   */
  #keepNewRecords(page: model.CollectionOfRows): void {
    if (page.createdSince.length === 0) return;
    const created = new Map(page.createdSince.map((row) => [row.getUniqueKey(), row]));
    // A later copy of the page may lack records that the user has deleted. They must not be added again.
    page.createdSince = [];
    const synced = this.#processedWrites?.[this.options.objectName];
    for (const [index, record] of (this.#page?.rows ?? []).entries()) {
      const shownRow = rowOf(record);
      const row =
        shownRow && created.get((synced?.[String(shownRow.getPrimaryKeyValue())]?.row ?? shownRow).getUniqueKey());
      if (row) page.rows.splice(index, 0, row);
    }
  }

  /**
   * Checks whether the answers are as long as the old cards, and requests missing pages. If these fail, the old cards
   * stay, which is better than a shorter list.
   */
  #hasCaughtUp(page: RecordPage | undefined): boolean {
    const count = page?.rows.length ?? 0;
    const isFinal = this.#stage === 'final';
    if (count >= this.cards.items.peek().length || (isFinal && page?.querySuccessful && !page.hasMore)) return true;
    if (isFinal && count > (this.#rowsBeforePage ?? 0)) this.#fetchNext();
    else if (this.#stage !== 'device') {
      this.#isCatchingUp = false;
      this.restStatus.value = '';
    }
    return false;
  }

  #usePage(page: RecordPage): void {
    this.#page = page;
    const rowsBeingSaved = new Map([...this.#saves].map(({ row }) => [row.getUniqueKey(), row]));
    const records = page.rows.map((record) => rowsBeingSaved.get(rowOf(record)?.getUniqueKey() ?? '') ?? record);
    this.#records = this.options.arrange?.(records) ?? records;
    this.options.onAnswer?.(page);
    this.#drawing.request();
  }

  /** Called when the current request won't get any further answers. */
  #finishRequest(): void {
    const hasFailed = this.#stage === 'failed';
    if (!this.#page) this.#records = [];
    if (this.#isPageDue && this.#page?.hasMore) {
      this.#fetchNext();
      return;
    }
    const isPage = this.#rowsBeforePage !== undefined;
    const hasNoNewRows = this.#page?.hasMore === true && this.#page.rows.length === this.#rowsBeforePage;
    if (hasNoNewRows && !util.Utility.isOnline()) this.restStatus.value = 'unknown';
    else this.restStatus.value = hasNoNewRows || (hasFailed && isPage) ? 'failed' : '';
    if (this.#records.length === 0) this.#draw();
    // `arrange` has removed all records of this page, so the user is still at the end.
    else if (isPage && this.restStatus.peek() === '' && this.#records.length === this.#recordsBeforePage)
      this.#loadMore();
  }

  /** True if there are more records to fetch. Matters when `arrange` has removed all of the previous ones. */
  get #mayFindMore(): boolean {
    const { length = 0 } = this.#page?.rows ?? {};
    return length > 0 && this.#page?.hasMore === true && this.#source?.fetchNext !== undefined;
  }

  #rowsToRender(): readonly ShownRecord[] {
    return this.#source?.isLocalOnly ? this.#records : this.#window.cut(this.#records);
  }

  #draw(): void {
    // When the user returns, all cards down to their position are needed.
    const count = this.#isDrawn ? Math.max(pageSize, this.cards.items.peek().length) : undefined;
    this.#isDrawn = this.#records.length > 0;
    batch(() => {
      this.cards.show(this.#rowsToRender().slice(0, count));
      this.status.value = this.#records.length > 0 ? 'shown' : this.#emptyReason();
      if (this.status.value !== 'waiting') this.isSlow.value = false;
      if (this.#rowsBeforePage === undefined) {
        this.foundCount.value = { count: this.#records.length, hasMore: this.#page?.hasMore === true };
      }
    });
    this.#grow();
    if (this.#isEndReached) this.reachedEnd();
    if (this.#records.length === 0 && this.#mayFindMore && !this.#isRestMissing) this.#loadMore();
  }

  get #isRestMissing(): boolean {
    return this.restStatus.peek() === 'unknown' || this.restStatus.peek() === 'failed';
  }

  #emptyReason(): state.Verdict {
    const isLocalOnly = this.#source?.isLocalOnly;
    if (this.#stage === 'failed' || (this.#mayFindMore && this.#isRestMissing)) {
      return verdictOf({ stage: 'failed' }, isLocalOnly);
    }
    // The server may still have records, even if the device has repeated an earlier answer of the server.
    if (this.#stage !== 'final' || this.#mayFindMore) return 'waiting';
    const { isFromServer } = this.#entry ?? {};
    const data = { rows: [], isCachedAnswer: this.#page?.isCachedAnswer };
    return verdictOf({ stage: 'final', isFromServer, data }, isLocalOnly);
  }

  #followNetwork(hasSignedInAgain: boolean): void {
    if (util.Utility.isOnline() === this.#wasOnline && !hasSignedInAgain) return;
    this.#wasOnline = util.Utility.isOnline();
    if (!this.#source) return;
    if (this.#wasOnline) this.refresh();
  }

  /**
   * Replaces records with the server's version after a write, both here and in the store, because their keys may have
   * changed.
   */
  #replaceWrittenRecords(processed: state.State['ptq']['processed']): void {
    const [oldWrites, newWrites] = [this.#processedWrites, processed].map(
      (synced) => synced?.[this.options.objectName],
    );
    this.#processedWrites = processed;
    const page = this.#page;
    if (!(page instanceof model.CollectionOfRows)) return;
    const rows = page.rows.map((row) => {
      const key = String(row.getPrimaryKeyValue());
      return (newWrites?.[key] !== oldWrites?.[key] && newWrites?.[key]?.row) || row;
    });
    if (rows.every((row, at) => row === page.rows[at])) return;
    page.setRows(rows);
    this.#usePage(page);
  }
}
