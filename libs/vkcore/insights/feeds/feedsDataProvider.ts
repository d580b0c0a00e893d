/*
 * Fetches a record's activities over HTTP, and reports failures as `FeedsServiceError`. A request
 * first passes the check for the service, then gets the endpoint from the connection's handler,
 * and builds its address from that. The data comes back unchecked, so callers must test its shape.
 */
import { ConnectionManagerFactory } from '../../connection/connectionManager.ts';
import { requireServer } from '../../data/remote/serverGuard.ts';
import { isHalcyneAvailable } from '../../definition/halcyneAvailability.ts';
import { FeedsServiceError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { Runtime } from '../../runtime/runtime.ts';
import type { FeedKind } from '../queries.ts';

const { REMOTE_FETCH_FAILED } = VKCoreErrorCode;

export const FeedsApiType = { Todo: 'todo', History: 'history' } as const satisfies Record<string, FeedKind>;

/**
 * `encodeURIComponent` leaves apostrophes as they are, hence the extra replacement: "it's" becomes
 * "%27it%27s%27".
 */
const quoted = (text: string) => `%27${encodeURIComponent(text).replaceAll("'", '%27')}%27`;

/** Address of one of a record's feeds. */
export class FeedsUri {
  readonly #uri: string;

  /** `extraQuery` begins with "&" and is already encoded. */
  constructor(
    endpoint: string,
    limit: number,
    resource: string,
    id: string | number,
    kind: FeedKind,
    keywords: readonly string[] = [],
    extraQuery = '',
  ) {
    // Each part is encoded before joining, so a slash within an ID can't add a path segment.
    const path = [resource, id, kind].map(encodeURIComponent).join('/');
    const keyword = keywords.length > 0 ? `&keyword=${quoted(keywords.join(' '))}` : '';
    // The time is fixed here, so a later request needs a new instance.
    this.#uri = `${endpoint}/${path}?limit=${limit}&now=${quoted(new Date().toISOString())}&sort=sortDate${keyword}${extraQuery}`;
  }

  getUri(): string {
    return this.#uri;
  }
}

/** Reads the open and completed activities of a record from a separate service. */
export class FeedsDataProvider {
  readonly isHalcyneAvailable = isHalcyneAvailable;

  static getInstance(): FeedsDataProvider {
    return Runtime.current.get(FeedsDataProvider);
  }

  /** Rejects unless `isHalcyneAvailable` has found the service. The keywords are plain text. */
  async getFeedsData(
    resource: string,
    id: string | number,
    kind: FeedKind,
    limit = 1,
    keywords?: readonly string[],
    extraQuery?: string,
  ): Promise<unknown> {
    // Stands outside the `try`, so its error reaches the caller without being logged or wrapped
    // here.
    requireServer('halcyne', FeedsServiceError);
    try {
      const handler = (await ConnectionManagerFactory.getConnectionManager()).getHalcyneRequestHandler();
      const uri = new FeedsUri(await handler.getHalcyneEndpoint(), limit, resource, id, kind, keywords, extraQuery);
      const { ok, status, statusText, data } = await handler.invokeFeedsGet(uri);
      if (ok) return data;
      // This is thrown inside the `try` on purpose of the shared log entry: the handler below logs
      // it, then passes it on unchanged.
      throw new FeedsServiceError(REMOTE_FETCH_FAILED, `Error in request ${status} : ${statusText}`);
    } catch (error) {
      VKCoreLogger.getLogger().error('Exception fetching data: ', error);
      if (error instanceof FeedsServiceError) throw error;
      // Other failures, such as one while getting the endpoint, are kept as the child error.
      throw new FeedsServiceError(REMOTE_FETCH_FAILED, 'Remote Fetch Failed', error);
    }
  }
}
