import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { LatestRequest } from 'kxs/kxlatestanswer';
import { observable, observableArray } from 'kxs/kxobservable';
import type { StreamPosition } from 'kxs/kxstreamlist';
import { actions, type model, state, util } from 'vkcore';
import { FeedsService } from './feedsService.ts';
import type { StreamSubject } from './interaction.ts';
import { type Activity, transformFeedApiResponse } from './transformFeed.ts';
import { addInOrder, type FeedKind, isMisplaced } from './wholeDays.ts';

type Answer = NonNullable<NonNullable<state.State['feeds'][string]>['todo']>;

export type FeedStatus = 'loading' | 'shown' | 'empty' | 'failed';

/** Maximum number of activities to request. */
const maxActivities = 500;

/** Record that the stream belongs to. */
export interface StreamRecord extends StreamSubject {
  readonly row: model.Row;
}

/** Options of a request, besides the record. */
export type FeedQuery = Pick<actions.FeedRequest, 'limit' | 'keyword' | 'activityStreamQuery'>;

interface FeedAnswer {
  readonly items: readonly unknown[];
  readonly activeResources: readonly string[];
}

export interface RecordFeeds {
  readonly toDo: ActivityFeed;
  readonly history: ActivityFeed;
}

interface StreamRow {
  readonly id: number;
  readonly activity: Activity;
}

/** One of a record's two feeds, with pending or past activities. Remembers the user's scroll position. */
export class ActivityFeed {
  readonly status = observable<FeedStatus>('loading');
  readonly count = observable(0);
  readonly isExpanded = observable(true);
  position: StreamPosition = { y: 0 };

  readonly #rows = observableArray<StreamRow>([]);
  readonly provider = new ArrayDataProvider(this.#rows, { keyAttributes: 'id' });
  /**
   * Rows by the JSON text of the server's item. An unchanged activity keeps its row, since the user may be reading it.
   */
  #rowsByText: ReadonlyMap<string, StreamRow> = new Map();
  #nextId = 0;
  /** The server's latest answer, without the items that belong in the other feed. */
  #answer: FeedAnswer = { items: [], activeResources: [] };
  /** Items that belong in this feed, but that the server lists in the other one. */
  #addedItems: readonly unknown[] = [];
  readonly #latest = new LatestRequest();

  private constructor(
    readonly kind: FeedKind,
    private readonly record: StreamRecord,
    private readonly findOther: () => ActivityFeed,
  ) {}

  static create(record: StreamRecord): RecordFeeds {
    const feeds: RecordFeeds = {
      toDo: new ActivityFeed('todo', record, () => feeds.history),
      history: new ActivityFeed('history', record, () => feeds.toDo),
    };
    return feeds;
  }

  /**
   * Loads the feed from the server. If the server can't answer, shows its last answer from this session, unless the
   * user is searching.
   * - `keepsShown`: Keeps showing the current activities until the server answers, and also if it doesn't.
   * - `isWhole`: If the server has more activities than the limit, requests them again, up to `maxActivities`.
   */
  async load(query: FeedQuery, { keepsShown = false, isWhole = false } = {}): Promise<void> {
    const isLatest = this.#latest.start();
    if (!keepsShown || this.status.peek() !== 'shown') this.status.value = 'loading';
    // The other feed's added items come from this feed's previous answer, and may not match the new search.
    if (!keepsShown) this.findOther().#addedItems = [];
    const { data, error, unfiltered } = await this.#request(query);
    const { hasMore, totalResults = 0 } = data ?? {};
    const isIncomplete = isWhole && !error && hasMore && totalResults > (query.limit ?? 0);
    // If the second request fails, the store still has the first answer.
    const completeAnswer =
      isIncomplete && isLatest()
        ? await this.#request({ ...query, limit: Math.min(totalResults, maxActivities) })
        : { data };
    const activeResources = await util.Utility.getActiveResources();
    if (!isLatest()) return;
    if (!error) return this.#show(completeAnswer.data?.items ?? [], activeResources);
    if (this.status.peek() !== 'loading') return;
    const isFiltered = query.keyword || query.activityStreamQuery;
    // Doesn't show an old answer that is empty, since there may be activities by now.
    if (!isFiltered && unfiltered?.items.length) this.#show(unfiltered.items, activeResources);
    else this.status.value = 'failed';
  }

  /** Ignores all answers that arrive from now on. */
  end(): void {
    this.#latest.invalidate();
  }

  get #key(): string {
    return String(this.record.row.getPrimaryKeyValue());
  }

  async #request(query: FeedQuery): Promise<Answer> {
    const { objectName, row } = this.record;
    await FeedsService.getInstance().find();
    const fetch = this.kind === 'todo' ? actions.fetchFeedsTodoRemote : actions.fetchFeedsHistoryRemote;
    await state.store.dispatch(fetch(this.#key, { objectName, row: row.currentValues, ...query }));
    return state.store.getState().feeds[this.#key]?.[this.kind] ?? {};
  }

  #show(items: readonly unknown[], activeResources: readonly string[]): void {
    const misplaced = items.filter((item) => isMisplaced(item, this.kind));
    this.#answer = { items: items.filter((item) => !misplaced.includes(item)), activeResources };
    this.findOther().#add(misplaced);
    this.#showAnswer();
  }

  #add(items: readonly unknown[]): void {
    this.#addedItems = items;
    if (['shown', 'empty'].includes(this.status.peek())) this.#showAnswer();
  }

  #showAnswer(): void {
    const { activeResources } = this.#answer;
    const items = addInOrder(this.#answer.items, this.#addedItems, this.kind);
    const host = { objectName: this.record.objectName, name: this.record.name, key: this.#key, activeResources };
    const rows = new Map<string, StreamRow>();
    for (const item of items) {
      const text = JSON.stringify(item);
      const knownRow = this.#rowsByText.get(text);
      const [activity] = knownRow ? [knownRow.activity] : transformFeedApiResponse([item], host);
      if (activity) rows.set(text, knownRow ?? { id: this.#nextId++, activity });
    }
    this.#rowsByText = rows;
    this.#rows.value = [...rows.values()];
    this.count.value = rows.size;
    this.status.value = rows.size > 0 ? 'shown' : 'empty';
  }
}
