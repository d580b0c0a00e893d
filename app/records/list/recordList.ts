import { observable, unwrap } from 'kxs/kxobservable';
import { model, state, util } from 'vkcore';
import { followDay } from '../../shell/followDay.ts';
import { followReconnection } from '../../shell/followNetwork.ts';
import { followSent } from '../../shell/followSent.ts';
import { findKeyAfterSync } from '../../shell/syncedKeys.ts';
import type { ItemKey } from '../../templates/findItems.ts';
import { followPendingChanges } from '../../templates/pendingChanges.ts';
import { isValues, rowOf, type ShownRecord } from '../../templates/record.ts';
import { isDeleted } from '../saving/deletedRecords.ts';
import { CardDrawing } from './cardDrawing.ts';
import { PageRequests } from './pageRequests.ts';
import { type CardOptions, RecordCards } from './recordCards.ts';
import type { WindowSizes } from './renderWindow.ts';
import type { RecordPage, RowSource } from './rowSource.ts';

const appointmentLists: readonly string[] = ['appointments', 'callsToLog'];

export interface ListOptions extends CardOptions {
  /** Selects and sorts the source's records. */
  arrange?(records: readonly ShownRecord[]): readonly ShownRecord[];
  /** Called for each answer that the list uses. */
  onAnswer?(page: RecordPage): void;
  /** Called after a reconnect. Returns a source that replaces the current one, if the server has better answers. */
  findSourceOnline?(): RowSource | undefined;
  /** Only needed if cards are less tall than usual, or pages shorter. */
  readonly windowSizes?: WindowSizes;
}

/** How far the user has scrolled, to restore it when they return. */
export interface ListReach {
  readonly topIndex: number;
  /**
   * Only set if the user left the list during a refresh: the shown rows, because the store then only has the first
   * pages.
   */
  readonly shown?: RecordPage | undefined;
}

/**
 * Shows the records of a source as cards, as far as the user has scrolled. `PageRequests` fetches them, and
 * `CardDrawing` draws them.
 */
export class RecordList {
  readonly cards: RecordCards;
  /** While this is "waiting", the cards may still belong to the previous source. */
  readonly status = observable<state.Verdict>('waiting');
  /** Number of records in the first answers. The server may have more. */
  readonly foundCount = observable({ count: 0, hasMore: false });
  readonly #requests: PageRequests;
  readonly #drawing: CardDrawing;
  #processedWrites: state.State['ptq']['processed'] = state.store.getState().ptq.processed;
  readonly #saves = new Set<{ readonly row: model.Row }>();
  /**
   * Keys of records that the user has changed here, such as completed tasks. They keep their place even if an answer no
   * longer contains them. Otherwise, the next tap could hit the record that has moved up.
   */
  readonly #changedKeys = new Set<string>();
  /** The latest version of each record that the list has had. */
  readonly #shownRows = new Map<string, model.Row>();
  readonly #unsubscribers: readonly (() => void)[];

  constructor(private readonly options: ListOptions) {
    this.cards = new RecordCards(options);
    const loadMore = () => this.#requests.loadMore();
    this.#drawing = new CardDrawing(
      this.cards,
      {
        handleDraw: () => this.#updateStatus(),
        handleDrawn: () => this.#requests.loadMoreIfEmpty(),
        loadMore,
        handleEnd: () => this.restStatus.peek() === '' && loadMore(),
      },
      options.windowSizes,
    );
    this.#requests = new PageRequests({
      objectName: options.objectName,
      isWaiting: () => this.status.peek() === 'waiting',
      usePage: (page) => {
        if (page instanceof model.CollectionOfRows) this.#keepNewRecords(page);
        this.#usePage(page);
      },
      handleEnd: () => {
        if (!this.#requests.page) this.#drawing.records = [];
        if (this.#drawing.records.length === 0) this.#drawing.draw();
      },
      countCards: () => this.cards.items.peek().length,
      countRecords: () => this.#drawing.records.length,
    });
    this.#unsubscribers = [
      followReconnection(() => this.#catchUp()),
      followDay(() => this.rearrange()),
      // Refreshes after queued writes were sent, since earlier answers may not contain all of them.
      followSent(() => this.#requests.source && this.refresh()),
      state.follow(
        ({ ptq }) => ptq.processed?.[options.objectName],
        () => this.#replaceWrittenRecords(state.store.getState().ptq.processed),
      ),
      state.follow(
        ({ ptq }) => ptq.transactions?.data,
        () => this.#showPendingChanges(),
      ),
      // `arrange` adds the pending changes of series to their appointments.
      followPendingChanges(() => appointmentLists.includes(options.objectName) && this.#updateRecords()),
    ];
  }

  get restStatus(): PageRequests['restStatus'] {
    return this.#requests.restStatus;
  }

  get isSlow(): PageRequests['isSlow'] {
    return this.#requests.isSlow;
  }

  get reach(): ListReach {
    const { isIncomplete, page } = this.#requests;
    return { topIndex: this.#drawing.topIndex, shown: isIncomplete ? page : undefined };
  }

  /** The rows in the store. */
  get collection(): model.CollectionOfRows | undefined {
    const data = this.#requests.entry?.data;
    return data instanceof model.CollectionOfRows ? data : undefined;
  }

  findRow(key: ItemKey | undefined): model.Row | undefined {
    const record = this.findRecord(key);
    return record && rowOf(record);
  }

  /** Also finds records that have left the list, since the menu of their card may still be open. */
  findRecord(key: ItemKey | undefined): ShownRecord | undefined {
    if (!key) return undefined;
    const { name } = key;
    const keyValue = unwrap(key.value);
    const value = findKeyAfterSync(this.options.objectName, { name, value: keyValue }) ?? keyValue;
    if (value === undefined) return undefined;
    const isFound = (record: ShownRecord) => (rowOf(record)?.get(name) ?? record.currentValues[name]) === value;
    return this.#drawing.records.find(isFound) ?? [...this.#shownRows.values()].find(isFound);
  }

  /**
   * Keeps the changed row on its card while it's being saved, because answers that arrive in the meantime don't include
   * the change. Afterwards, the record stays in its place until the list is opened or arranged again.
   */
  async keepInPlace(row: model.Row, saving: Promise<unknown>): Promise<void> {
    const save = { row };
    this.#saves.add(save);
    this.#changedKeys.add(row.getUniqueKey());
    await saving.finally(() => {
      if (this.#saves.delete(save)) this.#updateRecords();
    });
  }

  /** Shows another source, beginning at the top. */
  open(source: RowSource): void {
    this.#begin(source, 0);
    this.status.value = 'waiting';
    this.#requests.fetch(false);
  }

  /** Shows the source's rows that are still in the store, as far as the user had scrolled. Then refreshes them. */
  resume(source: RowSource, { topIndex, shown }: ListReach): void {
    const { data, isLoading } = source.read(state.store.getState()) ?? {};
    const stored = isLoading ? undefined : data;
    const rowsToShow = shown && shown.rows.length > (stored?.rows.length ?? 0) ? shown : stored;
    if (!rowsToShow?.rows.length) {
      this.open(source);
      return;
    }
    this.#begin(source, topIndex);
    this.#usePage(rowsToShow);
    this.#showPendingChanges();
    this.refresh();
  }

  /** Fetches the records again, and keeps the user's position. */
  refresh(): void {
    const isShown = this.status.peek() === 'shown';
    if (!isShown) this.status.value = 'waiting';
    this.#requests.fetch(isShown);
  }

  /** Call this when `arrange` selects or sorts the records in another way. */
  rearrange(): void {
    this.#changedKeys.clear();
    this.#updateRecords();
  }

  /** Called when the user wants to retry. Also uses the search service again, which the app avoids after a failure. */
  tryAgain(): void {
    util.Utility.setElasticServerAvailable();
    if (this.status.peek() === 'shown') this.#requests.loadMore();
    else this.refresh();
  }

  /** Called with the scroll offset in pixels. */
  scrolledTo(offset: number): void {
    if (this.status.peek() === 'shown') this.#drawing.scrolledTo(offset);
  }

  /**
   * Called when the user is about to see the last card. If cards are low or the screen is tall, `scrolledTo` can't
   * detect this in time.
   */
  reachedEnd(): void {
    this.#drawing.reachedEnd(this.status.peek() === 'shown');
  }

  end(): void {
    this.#saves.clear();
    this.#requests.end();
    this.#drawing.cancel();
    for (const unsubscribe of this.#unsubscribers) unsubscribe();
    this.cards.end();
  }

  #updateRecords(): void {
    if (this.#requests.page) this.#usePage(this.#requests.page);
  }

  #begin(source: RowSource, topIndex: number): void {
    this.#changedKeys.clear();
    this.#requests.open(source);
    this.#drawing.restart(topIndex, source.isLocalOnly === true);
  }

  /**
   * Keeps the cards of new records that the device's answer doesn't contain because it's older. The server's answer
   * decides whether they stay.
   */
  #keepNewRecords(page: model.CollectionOfRows): void {
    if (page.createdSince.length === 0) return;
    const created = new Map(page.createdSince.map((row) => [row.getUniqueKey(), row]));
    // Cleared, since a later copy of this page would otherwise restore records that the user has deleted.
    page.createdSince = [];
    for (const [index, record] of (this.#requests.page?.rows ?? []).entries()) {
      const shownRow = rowOf(record);
      const row = shownRow && created.get(this.#findSynced(shownRow).getUniqueKey());
      if (row) page.rows.splice(index, 0, row);
    }
  }

  /** Returns the server's version of a row that was written on this device, since its key may have changed. */
  #findSynced(row: model.Row): model.Row {
    return this.#processedWrites?.[this.options.objectName]?.[String(row.getPrimaryKeyValue())]?.row ?? row;
  }

  /** Adds changed records that are missing in `records`, at the place that they had before. */
  #keepChangedRecords(records: readonly ShownRecord[]): readonly ShownRecord[] {
    if (this.#changedKeys.size === 0) return records;
    const listedKeys = new Set(records.map((record) => rowOf(record)?.getUniqueKey()));
    const result = [...records];
    for (const [index, record] of this.#drawing.records.entries()) {
      const shownRow = rowOf(record);
      if (!shownRow || !this.#changedKeys.has(shownRow.getUniqueKey())) continue;
      const row = this.#findSynced(shownRow);
      this.#changedKeys.add(row.getUniqueKey());
      if (!listedKeys.has(row.getUniqueKey()) && !isDeleted(row)) result.splice(index, 0, row);
    }
    return result;
  }

  #usePage(page: RecordPage): void {
    this.#requests.page = page;
    const rowsBeingSaved = new Map([...this.#saves].map(({ row }) => [row.getUniqueKey(), row]));
    const records = page.rows.map((record) => rowsBeingSaved.get(rowOf(record)?.getUniqueKey() ?? '') ?? record);
    this.#drawing.records = this.#keepChangedRecords(this.options.arrange?.(records) ?? records);
    for (const row of this.#drawing.records.flatMap((record) => rowOf(record) ?? []))
      this.#shownRows.set(row.getUniqueKey(), row);
    this.options.onAnswer?.(page);
    this.#drawing.request();
  }

  #updateStatus(): void {
    const { length: count } = this.#drawing.records;
    this.status.value = count > 0 ? 'shown' : this.#requests.explainEmpty();
    if (this.status.value !== 'waiting') this.isSlow.value = false;
    if (this.#requests.isFirstPage) {
      this.foundCount.value = { count, hasMore: this.#requests.page?.hasMore === true };
    }
  }

  #catchUp(): void {
    if (!this.#requests.source) return;
    const source = this.options.findSourceOnline?.();
    if (source) this.#requests.replaceSource(source);
    this.refresh();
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
    this.#replaceRows((row) => {
      const key = String(row.getPrimaryKeyValue());
      return (newWrites?.[key] !== oldWrites?.[key] && newWrites?.[key]?.row) || row;
    });
  }

  /**
   * Adds changes that the user has made since the rows were read. Otherwise, the results of a search would show the old
   * values until the server answers.
   */
  #showPendingChanges(): void {
    const { data = [] } = state.store.getState().ptq.transactions ?? {};
    const writes = data.filter(({ objectType }) => objectType === this.options.objectName);
    if (writes.length === 0) return;
    const names = new Set(writes.flatMap(({ modifiedPayload }) => Object.keys(modifiedPayload ?? {})));
    const changedRows = new Map(writes.map(({ primaryKey, row }) => [String(primaryKey), row]));
    this.#replaceRows((row) => {
      const changedRow = changedRows.get(String(row.getPrimaryKeyValue()));
      const isChanged = (name: string) =>
        name in row.currentValues && !isValues(row.get(name)) && row.get(name) !== changedRow?.get(name);
      return changedRow && [...names].some(isChanged) ? changedRow : row;
    });
  }

  /** Replaces rows both here and in the store. */
  #replaceRows(findNewRow: (row: model.Row) => model.Row): void {
    const { page } = this.#requests;
    if (!(page instanceof model.CollectionOfRows)) return;
    const rows = page.rows.map(findNewRow);
    if (rows.every((row, at) => row === page.rows[at])) return;
    page.setRows(rows);
    this.#usePage(page);
  }
}
