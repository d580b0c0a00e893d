import { currentConnection } from '../../connection/connection.ts';
import { Constants } from '../../constants/index.ts';
import { isRemoteFetchEnabled } from '../../definition/demoMode.ts';
import { toJson } from '../../definition/jsonDocuments.ts';
import { isFormerUsersDataClosed } from '../../definition/offlineSwitches.ts';
import { isOnline } from '../../device/deviceInfoProvider.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { isObject } from '../../runtime/isObject.ts';
import { DocumentStoreRegistry } from '../../stores/documentStoreRegistry.ts';
import type { GQLDescribe } from './describeJson.ts';
import { GQLRequestHandler } from './gqlRequestHandler.ts';

/** The member of a service description that contains its types. */
export const GQL_DEF_KEY = 'definitions';

export const isDescribe = (value: unknown): value is GQLDescribe => isObject(value) && isObject(value[GQL_DEF_KEY]);

export const versionOf = (describe: GQLDescribe | undefined) => describe?.[Constants.GQL_VERSION];

export const createHandler = () => new GQLRequestHandler(currentConnection());

export async function canReachService(): Promise<boolean> {
  return (await isRemoteFetchEnabled()) && isOnline();
}

const getStore = async () => (isFormerUsersDataClosed() ? undefined : DocumentStoreRegistry.getGQLFileStore());

export async function readDocument(key: string): Promise<unknown> {
  return (await getStore())?.findByKey(key);
}

/** Never rejects. A document that can't be stored is still used until the app restarts. */
export async function storeDocument(key: string, document: object): Promise<void> {
  // Gets the logger first, because the runtime may have ended when the write fails.
  const logger = VKCoreLogger.getLogger();
  try {
    await (await getStore())?.upsert(key, { type: 'application/json' }, toJson(document));
  } catch (error) {
    logger.error('Failed to store a description of the GraphQL service: ', error);
  }
}
