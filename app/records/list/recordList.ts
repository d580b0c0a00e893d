import { batch, observable, unwrap } from 'kxs/kxobservable';
import { log, model, state, util } from 'vkcore';
import { followNetwork } from '../../shell/followNetwork.ts';
import { followSent } from '../../shell/followSent.ts';
import { verdictOf } from '../../shell/verdictOf.ts';
import type { ItemKey } from '../../templates/findItems.ts';
import { rowOf, type ShownRecord } from '../../templates/record.ts';
import { Throttle } from '../throttle.ts';
import { pageSize } from './listScrollHelper.ts';
import { type CardPlan, RecordCards } from './recordCards.ts';
import { RenderWindow, type WindowSizes } from './renderWindow.ts';
import type { RecordPage, RowSource } from './rowSource.ts';

export interface ListPlan extends CardPlan {
  /** Which of the source's records are listed, and in what order. */
  arrange?(records: readonly ShownRecord[]): readonly ShownRecord[];
  /** Is told of each answer that counts. */
  onAnswer?(page: RecordPage): void;
  /** Where cards are lower than those of lists, or pages shorter. */
  readonly windowSizes?: WindowSizes;
}

/** How far the user had come, for the way back. */
export interface ListReach {
  readonly topIndex: number;
  /** What the cards showed while the list was being read again: until that is done, the store has its first pages only. */
  readonly shown?: RecordPage | undefined;
}

/** Least milliseconds between two answers that are drawn. */
const drawingPause = 300;

/** Slow phones would stop for a moment if they made more cards at a time while the user scrolls. */
const cardsAtOnce = 2;

/** Milliseconds in which a phone draws them. */
const frame = 16;

/** Milliseconds after which a user wonders whether anything comes at all. */
const patience = 8000;

/** Turns the answers to a question for records into cards, as many as the user has come near, and fetches further pages. */
export class RecordList {
  readonly cards: RecordCards;
  /** While it is "waiting", the cards are still those of the question before, if there was one. */
  readonly status = observable<state.Verdict>('waiting');
  /** Why the last card is not the end of the list. Empty where it is, or where the next ones are at hand. */
  readonly rest = observable<'' | 'waiting' | 'failed' | 'unknown'>('');
  /** It has been loading for long, since the server hangs or the line is poor. */
  readonly isSlow = observable(false);

  #source: RowSource | undefined;
  #window: RenderWindow;
  #stage: state.FetchStage = 'asked';
  /** The number of the request before the running one. Until that has begun, the entry still tells of it. */
  #requestBefore: number | undefined;
  /** The last answer that was taken, and those of its records that are listed. */
  #page: RecordPage | undefined;
  #records: readonly ShownRecord[] = [];
  /** How many rows were held when the running request, one for a further page, went out, and how many of them were listed. */
  #heldBeforePage: number | undefined;
  #listedBeforePage = 0;
  #isPageDue = false;
  /** The user came to the end while an answer waited to be drawn, which may bring no card that would tell again. */
  #isEndWaiting = false;
  /** There are cards that answer the question. */
  #isDrawn = false;
  /** The list is read again from its first page. The cards stay until the answers reach as far as they do. */
  #isCatchingUp = false;
  #wasOnline = util.Utility.isOnline();
  #synced: state.State['ptq']['processed'] = state.store.getState().ptq.processed;

  readonly #saves = new Set<{ readonly row: model.Row }>();
  readonly #drawing = new Throttle(() => this.#draw(), drawingPause);
  readonly #unsubscribers: readonly (() => void)[];
  #leaveSource = () => {};
  #slowTimer: ReturnType<typeof setTimeout> | undefined;
  #growth: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly plan: ListPlan) {
    this.cards = new RecordCards(plan);
    this.#window = new RenderWindow(0, plan.windowSizes);
    this.#unsubscribers = [
      followNetwork((isLetInAgain) => this.#followNetwork(isLetInAgain)),
      // What the server said between two of these writes does not know of the second one.
      followSent(() => this.#source && this.refresh()),
      state.follow(
        ({ ptq }) => ptq.processed?.[plan.objectName],
        () => this.#takeSynced(state.store.getState().ptq.processed),
      ),
    ];
  }

  get reach(): ListReach {
    const isIncomplete = this.#isCatchingUp || this.#entry?.isLoading;
    return { topIndex: this.#window.currentTopItemIndex, shown: isIncomplete ? this.#page : undefined };
  }

  /** As the store has it, for writes that hand it back. */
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

  /** An answer that comes while a change is being saved knows nothing of it, so the card stays with the changed row. */
  async holdDuring(row: model.Row, saving: Promise<unknown>): Promise<void> {
    const save = { row };
    this.#saves.add(save);
    await saving.finally(() => {
      if (this.#saves.delete(save) && this.#page) this.#keep(this.#page);
    });
  }

  /** Puts another question, and begins at the top. */
  open(source: RowSource): void {
    this.#follow(source, 0);
    this.#isCatchingUp = false;
    this.status.value = 'waiting';
    this.#fetch();
  }

  /** Shows at once what is still known of a question, as far as the user had come, and then brings it up to date. */
  resume(source: RowSource, { topIndex, shown }: ListReach): void {
    const { data, isLoading } = source.read(state.store.getState()) ?? {};
    const stored = isLoading ? undefined : data;
    const known = shown && shown.rows.length > (stored?.rows.length ?? 0) ? shown : stored;
    if (!known?.rows.length) {
      this.open(source);
      return;
    }
    this.#follow(source, topIndex);
    this.#keep(known);
    this.refresh();
  }

  /** Asks again, and keeps the user's place. */
  refresh(): void {
    this.#isCatchingUp = this.status.peek() === 'shown';
    if (!this.#isCatchingUp) this.status.value = 'waiting';
    this.#fetch();
  }

  /** To be called when the plan arranges the records in another way. */
  rearrange(): void {
    if (this.#page) this.#keep(this.#page);
  }

  /** The user wants what did not come. The search service is asked too, which is else left alone after a failure. */
  tryAgain(): void {
    util.Utility.setElasticServerAvailable();
    if (this.status.peek() === 'shown') this.#loadMore();
    else this.refresh();
  }

  /** The list is scrolled by so many pixels. However far that is, it gets one step longer. */
  scrolledTo(offset: number): void {
    if (this.status.peek() === 'shown' && this.#window.isPassedAt(offset)) this.#step();
  }

  /** The user is about to see the last card. Low cards and tall screens come there before the offset says so. */
  reachedEnd(): void {
    this.#isEndWaiting = this.#drawing.isDue;
    if (this.status.peek() !== 'shown' || this.#isEndWaiting || this.#growth) return;
    if (this.cards.items.peek().length < this.#records.length) this.#step();
    else if (this.rest.peek() === '') this.#loadMore();
  }

  end(): void {
    this.#saves.clear();
    clearTimeout(this.#slowTimer);
    clearTimeout(this.#growth);
    this.#drawing.cancel();
    this.#leaveSource();
    for (const unsubscribe of this.#unsubscribers) unsubscribe();
    this.cards.end();
  }

  get #entry() {
    return this.#source?.read(state.store.getState());
  }

  #follow(source: RowSource, topIndex: number): void {
    this.#leaveSource();
    this.#leaveSource = state.follow(source.read, () => this.#take());
    this.#source = source;
    this.#window = new RenderWindow(topIndex, this.plan.windowSizes);
    this.#page = undefined;
    this.#isEndWaiting = false;
    this.#isDrawn = false;
    clearTimeout(this.#growth);
    this.#growth = undefined;
    this.#drawing.cancel();
  }

  #fetch(): void {
    this.rest.value = '';
    this.isSlow.value = false;
    clearTimeout(this.#slowTimer);
    this.#slowTimer = setTimeout(() => {
      this.isSlow.value = this.status.peek() === 'waiting';
    }, patience);
    this.#begin(undefined);
    this.#source?.fetch?.();
    this.#take();
  }

  /** Fetches the next page, as soon as no other request runs. */
  #loadMore(): void {
    if (!this.#page?.hasMore || !this.#source?.fetchNext) return;
    this.rest.value = 'waiting';
    if (state.isSettled({ stage: this.#stage })) this.#fetchNext();
    else if (this.#heldBeforePage === undefined) this.#isPageDue = true;
  }

  #fetchNext(): void {
    this.#begin(this.collection?.rows.length ?? 0);
    this.#listedBeforePage = this.#records.length;
    this.#source?.fetchNext?.();
  }

  #begin(heldBeforePage: number | undefined): void {
    this.#requestBefore = this.#entry?.id;
    this.#stage = 'asked';
    this.#heldBeforePage = heldBeforePage;
    this.#isPageDue = false;
  }

  #step(): void {
    const isPageDue = this.#window.step();
    // Scrolling tells of itself while the browser makes a frame, which new cards would hold up.
    this.#growth ??= setTimeout(() => this.#grow());
    if (isPageDue) this.#loadMore();
  }

  #grow(): void {
    clearTimeout(this.#growth);
    this.#growth = undefined;
    // Rows that wait to be drawn may be others than those of the cards.
    if (this.#drawing.isDue) return;
    const rows = this.#rowsToRender().slice(this.cards.items.peek().length);
    if (rows.length > 0) this.cards.add(rows.slice(0, cardsAtOnce));
    if (rows.length > cardsAtOnce) this.#growth = setTimeout(() => this.#grow(), frame);
  }

  #take(): void {
    const entry = this.#entry;
    const before = this.#stage;
    const isOfRequestBefore = entry?.id !== undefined && entry.id === this.#requestBefore;
    const stage = isOfRequestBefore ? 'device' : (entry?.stage ?? 'asked');
    this.#stage = stage;
    if (stage === 'asked') return;
    if (stage === 'failed' && before !== 'failed') {
      log.VKCoreLogger.getLogger().error(`A list of ${this.plan.objectName} did not load: `, entry?.error);
    }
    const page = (entry?.searchText ?? '') === (this.#source?.searchText ?? '') ? entry?.data : undefined;
    if (this.#isCatchingUp && !this.#hasCaughtUp(page)) return;
    this.#isCatchingUp = false;
    if (this.#stage === 'device' && !page?.rows.length) return;
    if (page && page !== this.#page && (stage !== 'failed' || this.#page)) {
      if (page instanceof model.CollectionOfRows) this.#holdCreated(page);
      this.#keep(page);
    }
    if (this.#stage !== 'device') this.#settle();
  }

  /** The device's answer may be older than a record that has its card already: that one stays until the server answers. */
  #holdCreated(page: model.CollectionOfRows): void {
    if (page.createdSince.length === 0) return;
    const created = new Map(page.createdSince.map((row) => [row.getUniqueKey(), row]));
    // A copy of the page may lack what the user has deleted since.
    page.createdSince = [];
    const synced = this.#synced?.[this.plan.objectName];
    for (const [place, record] of (this.#page?.rows ?? []).entries()) {
      const shown = rowOf(record);
      const row = shown && created.get((synced?.[String(shown.getPrimaryKeyValue())]?.row ?? shown).getUniqueKey());
      if (row) page.rows.splice(place, 0, row);
    }
  }

  /** Asks for the pages that are missing. Where they do not come, the cards are better than a shorter list. */
  #hasCaughtUp(page: RecordPage | undefined): boolean {
    const count = page?.rows.length ?? 0;
    const isFinal = this.#stage === 'final';
    if (count >= this.cards.items.peek().length || (isFinal && page?.querySuccessful && !page.hasMore)) return true;
    if (isFinal && count > (this.#heldBeforePage ?? 0)) this.#fetchNext();
    else if (this.#stage !== 'device') {
      this.#isCatchingUp = false;
      this.rest.value = '';
    }
    return false;
  }

  #keep(page: RecordPage): void {
    this.#page = page;
    const held = new Map([...this.#saves].map(({ row }) => [row.getUniqueKey(), row]));
    const records = page.rows.map((record) => held.get(rowOf(record)?.getUniqueKey() ?? '') ?? record);
    this.#records = this.plan.arrange?.(records) ?? records;
    this.plan.onAnswer?.(page);
    this.#drawing.ask();
  }

  /** Nobody answers this request any more. */
  #settle(): void {
    const hasFailed = this.#stage === 'failed';
    if (!this.#page) this.#records = [];
    if (this.#isPageDue && this.#page?.hasMore) {
      this.#fetchNext();
      return;
    }
    const isPage = this.#heldBeforePage !== undefined;
    const isStuck = this.#page?.hasMore === true && this.#page.rows.length === this.#heldBeforePage;
    if (isStuck && !util.Utility.isOnline()) this.rest.value = 'unknown';
    else this.rest.value = isStuck || (hasFailed && isPage) ? 'failed' : '';
    if (this.#records.length === 0) this.#draw();
    // The plan lists none of that page, so the user is still at the end.
    else if (isPage && this.rest.peek() === '' && this.#records.length === this.#listedBeforePage) this.#loadMore();
  }

  /** The plan lists none of the records that have come, and there are others. */
  get #mayFindMore(): boolean {
    const { length = 0 } = this.#page?.rows ?? {};
    return length > 0 && this.#page?.hasMore === true && this.#source?.fetchNext !== undefined;
  }

  #rowsToRender(): readonly ShownRecord[] {
    return this.#source?.isOfDevice ? this.#records : this.#window.cut(this.#records);
  }

  #draw(): void {
    // Those who come back need all cards down to their place.
    const count = this.#isDrawn ? Math.max(pageSize, this.cards.items.peek().length) : undefined;
    this.#isDrawn = this.#records.length > 0;
    batch(() => {
      this.cards.show(this.#rowsToRender().slice(0, count));
      this.status.value = this.#records.length > 0 ? 'shown' : this.#emptyReason();
      if (this.status.value !== 'waiting') this.isSlow.value = false;
    });
    this.#grow();
    if (this.#isEndWaiting) this.reachedEnd();
    if (this.#records.length === 0 && this.#mayFindMore && !this.#isRestMissing) this.#loadMore();
  }

  get #isRestMissing(): boolean {
    return this.rest.peek() === 'unknown' || this.rest.peek() === 'failed';
  }

  #emptyReason(): state.Verdict {
    const isOfDevice = this.#source?.isOfDevice;
    if (this.#stage === 'failed' || (this.#mayFindMore && this.#isRestMissing)) {
      return verdictOf({ stage: 'failed' }, isOfDevice);
    }
    // The server may still have some, also where the device's answer is one that it once gave.
    if (this.#stage !== 'final' || this.#mayFindMore) return 'waiting';
    const { isFromServer } = this.#entry ?? {};
    const data = { rows: [], isKeptAnswer: this.#page?.isKeptAnswer };
    return verdictOf({ stage: 'final', isFromServer, data }, isOfDevice);
  }

  #followNetwork(isLetInAgain: boolean): void {
    if (util.Utility.isOnline() === this.#wasOnline && !isLetInAgain) return;
    this.#wasOnline = util.Utility.isOnline();
    if (!this.#source) return;
    if (this.#wasOnline) this.refresh();
  }

  /** What the server made of a write takes the place of the record, also in the store: its key may be another. */
  #takeSynced(processed: state.State['ptq']['processed']): void {
    const [before, now] = [this.#synced, processed].map((synced) => synced?.[this.plan.objectName]);
    this.#synced = processed;
    const page = this.#page;
    if (!(page instanceof model.CollectionOfRows)) return;
    const rows = page.rows.map((row) => {
      const key = String(row.getPrimaryKeyValue());
      return (now?.[key] !== before?.[key] && now?.[key]?.row) || row;
    });
    if (rows.every((row, at) => row === page.rows[at])) return;
    page.setRows(rows);
    this.#keep(page);
  }
}
