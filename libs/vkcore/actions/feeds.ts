import { toError } from '../errors/toError.ts';
import type { FeedKind } from '../insights/queries.ts';
import { Runtime } from '../runtime/runtime.ts';
import type { FunctionAction } from '../state/store.ts';
import { getInsights } from './lazyServices.ts';
import { remotePhaseAt } from './phases.ts';

export interface FeedRequest {
  readonly objectName: string;
  readonly row?: unknown;
  readonly limit?: number | undefined;
  /** Texts that every item must contain, percent-encoded. */
  readonly keyword?: readonly string[] | undefined;
  readonly activityStreamQuery?: ActivityStreamQuery | undefined;
}

interface ActivityStreamQuery {
  /** Types of items to include, such as "Interaction". */
  readonly entityLookUpList?: readonly string[] | undefined;
  /** Required values by attribute. They apply only to items that have the attribute. */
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

/** The latest request for each feed of a record. */
class AwaitedFeeds {
  readonly requests = new Map<string, symbol>();
}

const actionNames = { todo: 'FETCH_FEEDS_TODO', history: 'FETCH_FEEDS_HISTORY' } as const;

const fetchFeed =
  (kind: FeedKind, id: string | number, request: FeedRequest): FunctionAction<Promise<void>> =>
  async (dispatch) => {
    const { objectName: resource, limit, keyword, activityStreamQuery } = request;
    const phase = remotePhaseAt(actionNames[kind], { key: String(id) });
    const { requests } = Runtime.current.get(AwaitedFeeds);
    const [feedId, requestId] = [`${kind}/${id}`, Symbol()];
    const read = async () => {
      const keywords = keyword?.map(decodeURIComponent);
      const extraQuery = toQueryText(activityStreamQuery);
      const data = await (await getInsights()).readFeed({ resource, id, kind, limit, keywords, extraQuery });
      return { ...phase.success(data), isFiltered: Boolean(keywords?.length || extraQuery) };
    };
    requests.set(feedId, requestId);
    dispatch(phase.loading());
    const outcome = await read().catch((error) => phase.failure(toError(error).message));
    // Ignore this answer if the user has started another search in the meantime.
    if (requests.get(feedId) !== requestId) return;
    requests.delete(feedId);
    dispatch(outcome);
  };

/** Fetches the planned activities of the record with this key. Resolves when they are shown, and never rejects. */
export const fetchFeedsTodoRemote = (key: string | number, request: FeedRequest) => fetchFeed('todo', key, request);

/** Like `fetchFeedsTodoRemote`, for past activities. */
export const fetchFeedsHistoryRemote = (key: string | number, request: FeedRequest) =>
  fetchFeed('history', key, request);
