import { observable } from 'kxs/kxobservable';
import { actions, type model, state, util } from 'vkcore';
import { FeedsService } from './feedsService.ts';
import type { StreamSubject } from './interaction.ts';
import { type Activity, transformFeedApiResponse } from './transformFeed.ts';

type Answer = NonNullable<NonNullable<state.State['feeds'][string]>['todo']>;

export type FeedStatus = 'loading' | 'shown' | 'empty' | 'failed';

/** No stream is longer. */
const most = 500;

/** The record that a stream is about. */
export interface StreamRecord extends StreamSubject {
  readonly row: model.Row;
}

/** What to ask for, beside the record. */
export type FeedQuery = Pick<actions.FeedRequest, 'limit' | 'keyword' | 'activityStreamQuery'>;

/** One of a record's two feeds: what is to do, or what was done. */
export class ActivityFeed {
  readonly activities = observable<readonly Activity[]>([]);
  readonly status = observable<FeedStatus>('loading');

  #shown = '';
  #latest: symbol | undefined;

  constructor(
    private readonly kind: 'todo' | 'history',
    private readonly record: StreamRecord,
  ) {}

  /** Shows what is still known of the last visit. */
  async resume(): Promise<void> {
    const { data } = this.#answer;
    if (data) await this.#show(data.items);
  }

  /**
   * Asks the server. With `keepsShown`, what is there stays until the answer comes, and also when none does. With
   * `isWhole`, a feed that is longer than its limit is asked for once more, as a whole.
   */
  async load(query: FeedQuery, { keepsShown = false, isWhole = false } = {}): Promise<void> {
    const own = Symbol();
    this.#latest = own;
    const isLatest = () => this.#latest === own;
    if (!keepsShown || this.status.peek() !== 'shown') this.status.value = 'loading';
    const { data, error } = await this.#ask(query);
    const { hasMore, totalResults = 0 } = data ?? {};
    const isCut = isWhole && !error && hasMore && totalResults > (query.limit ?? 0);
    // Should the second request fail, the store still has the first answer.
    const whole = isCut && isLatest() ? await this.#ask({ ...query, limit: Math.min(totalResults, most) }) : { data };
    if (!isLatest()) return;
    if (!error) await this.#show(whole.data?.items ?? [], isLatest);
    else if (this.status.peek() === 'loading') this.status.value = 'failed';
  }

  /** No answer counts any more. */
  end(): void {
    this.#latest = undefined;
  }

  get #key(): string {
    return String(this.record.row.getPrimaryKeyValue());
  }

  get #answer(): Answer {
    return state.store.getState().feeds[this.#key]?.[this.kind] ?? {};
  }

  async #ask(query: FeedQuery): Promise<Answer> {
    const { objectName, row } = this.record;
    await FeedsService.getInstance().find();
    const fetch = this.kind === 'todo' ? actions.fetchFeedsTodoRemote : actions.fetchFeedsHistoryRemote;
    await state.store.dispatch(fetch(this.#key, { objectName, row: row.getCurrentValues(), ...query }));
    return this.#answer;
  }

  async #show(items: readonly unknown[], isWanted = () => true): Promise<void> {
    const activeResources = await util.Utility.getActiveResources();
    if (!isWanted()) return;
    const text = JSON.stringify(items);
    // What has not changed is not drawn again: the user may be reading in it.
    if (text !== this.#shown) {
      const { objectName, name } = this.record;
      this.activities.value = transformFeedApiResponse(items, { objectName, name, key: this.#key, activeResources });
    }
    this.#shown = text;
    this.status.value = this.activities.peek().length > 0 ? 'shown' : 'empty';
  }
}
