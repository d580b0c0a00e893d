import { toError } from '../errors/toError.ts';
import type { FeedKind } from '../insights/queries.ts';
import { Runtime } from '../runtime/runtime.ts';
import type { FunctionAction } from '../state/store.ts';
import { getInsights } from './lateServices.ts';
import { remotePhaseAt } from './phases.ts';

export interface FeedRequest {
  readonly objectName: string;
  readonly row?: unknown;
  readonly limit?: number | undefined;
  /** Texts that all items must hold, each percent-encoded. */
  readonly keyword?: readonly string[] | undefined;
  readonly activityStreamQuery?: ActivityStreamQuery | undefined;
}

interface ActivityStreamQuery {
  /** The kinds of items that are wanted, such as "Interaction". */
  readonly entityLookUpList?: readonly string[] | undefined;
  /** By attribute, the value that items with this attribute must have. */
  readonly entitySubFilter?: ReadonlyMap<string, unknown> | Readonly<Record<string, unknown>> | undefined;
}

function toQueryText({ entityLookUpList: kinds = [], entitySubFilter: filter = {} }: ActivityStreamQuery = {}): string {
  const conditions = filter instanceof Map ? [...filter] : Object.entries(filter);
  const members = [
    ...(kinds.length > 0 ? [['entities', kinds.join(',')]] : []),
    ...conditions.map(([name, value]) => [`filter.${name}`, String(value)]),
  ];
  return members.map((member) => `&${member.map(encodeURIComponent).join('=')}`).join('');
}

/** By feed and record, the request whose answer screens wait for. */
class AwaitedFeeds {
  readonly requests = new Map<string, symbol>();
}

const wordsOf = { todo: 'FETCH_FEEDS_TODO', history: 'FETCH_FEEDS_HISTORY' } as const;

const fetchFeed =
  (kind: FeedKind, id: string | number, request: FeedRequest): FunctionAction<Promise<void>> =>
  async (dispatch) => {
    const { objectName: resource, limit, keyword, activityStreamQuery } = request;
    const phase = remotePhaseAt(wordsOf[kind], { key: String(id) });
    const { requests } = Runtime.current.get(AwaitedFeeds);
    const [feed, own] = [`${kind}/${id}`, Symbol()];
    const read = async () => {
      const keywords = keyword?.map(decodeURIComponent);
      const extraQuery = toQueryText(activityStreamQuery);
      const data = await (await getInsights()).readFeed({ resource, id, kind, limit, keywords, extraQuery });
      return { ...phase.success(data), isFiltered: Boolean(keywords?.length || extraQuery) };
    };
    requests.set(feed, own);
    dispatch(phase.loading());
    const outcome = await read().catch((error) => phase.failure(toError(error).message));
    // The user may have searched for something else meanwhile.
    if (requests.get(feed) !== own) return;
    requests.delete(feed);
    dispatch(outcome);
  };

/** Fetches what is to do for the record with this key. Resolves when that is shown, and never rejects. */
export const fetchFeedsTodoRemote = (key: string | number, request: FeedRequest) => fetchFeed('todo', key, request);

/** As `fetchFeedsTodoRemote`, for what was done. */
export const fetchFeedsHistoryRemote = (key: string | number, request: FeedRequest) =>
  fetchFeed('history', key, request);
