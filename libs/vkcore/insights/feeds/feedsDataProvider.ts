import { ConnectionManagerFactory } from '../../connection/connectionManager.ts';
import { refuseWithoutServer } from '../../data/remote/serverGuard.ts';
import { isHalcyneAvailable } from '../../definition/halcyneAvailability.ts';
import { FeedsServiceError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { Runtime } from '../../runtime/runtime.ts';
import type { FeedKind } from '../queries.ts';
import { FeedsUri } from './feedsUri.ts';

const { REMOTE_FETCH_FAILED } = VKCoreErrorCode;

/** What is to do and what was done for a record, from a service of its own. */
export class FeedsDataProvider {
  readonly isHalcyneAvailable = isHalcyneAvailable;

  static getInstance(): FeedsDataProvider {
    return Runtime.current.get(FeedsDataProvider);
  }

  /** Fails unless `isHalcyneAvailable` has found the service. The keywords are plain text. */
  async getFeedsData(
    resource: string,
    id: string | number,
    kind: FeedKind,
    limit = 1,
    keywords?: readonly string[],
    extraQuery?: string,
  ): Promise<unknown> {
    refuseWithoutServer('halcyne', FeedsServiceError);
    try {
      const handler = (await ConnectionManagerFactory.getConnectionManager()).getHalcyneRequestHandler();
      const uri = new FeedsUri(await handler.getHalcyneEndpoint(), limit, resource, id, kind, keywords, extraQuery);
      const { ok, status, statusText, data } = await handler.invokeFeedsGet(uri);
      if (ok) return data;
      throw new FeedsServiceError(REMOTE_FETCH_FAILED, `Error in request ${status} : ${statusText}`);
    } catch (error) {
      VKCoreLogger.getLogger().error('Exception fetching data: ', error);
      if (error instanceof FeedsServiceError) throw error;
      throw new FeedsServiceError(REMOTE_FETCH_FAILED, 'Remote Fetch Failed', error);
    }
  }
}
