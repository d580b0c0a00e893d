import { MetadataProvider } from '../../../definition/metadataProvider.ts';
import { toError } from '../../../errors/toError.ts';
import { VKCoreError } from '../../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../../log/vkCoreLogger.ts';
import type { PersistenceManager } from '../../../offline/persistenceManager.ts';
import { fileAnswer } from '../storedAnswers.ts';
import { GQLResponseCollection } from './gqlResponseCollection.ts';
import {
  encodeURL,
  flattenNestedGraphQLResponse,
  type GraphQLData,
  reconstructGraphqlResponse,
} from './offlineGraphQLProcessor.ts';

export async function storeGraphQLAnswer(
  manager: PersistenceManager,
  prefixUrl: string,
  requestText: string,
  answer: GraphQLData,
): Promise<void> {
  const urlId = await fileAnswer(manager, { url: encodeURL(prefixUrl, requestText), objectType: 'graphQL' });
  if (urlId === undefined) return;
  const [{ nestedInfo, data }, provider] = await Promise.all([
    flattenNestedGraphQLResponse(answer),
    MetadataProvider.getInstance(),
  ]);
  await manager.removeRecords(urlId);
  await Promise.all(
    [...data].map(async ([name, records]) => {
      const type = provider.findType(name);
      // Merged, since an answer of a list must not take from a record what only its details had.
      if (type) await manager.storeGraphQLObjects(urlId, records, type, true);
    }),
  );
  await manager.storeGraphQLNestedInfo(urlId, nestedInfo);
}

/** Nothing when no such answer is kept. */
export async function readGraphQLAnswer(
  manager: PersistenceManager,
  prefixUrl: string,
  requestText: string,
  countsAccess = false,
): Promise<GQLResponseCollection | undefined> {
  const { id } = await manager.findUrl(encodeURL(prefixUrl, requestText));
  if (id === 0) return undefined;
  const nestedInfo = await manager.getGraphQLNestedInfo(id);
  if (!nestedInfo) return new GQLResponseCollection();
  return reconstructGraphqlResponse(manager, nestedInfo, await manager.getObjectsFromUrl(id, countsAccess));
}

/** Gives a code to a failure that has none. */
export async function orReadFailure<T>(work: () => Promise<T>): Promise<T> {
  try {
    return await work();
  } catch (error) {
    if (error instanceof VKCoreError) throw error;
    VKCoreLogger.getLogger().error('A stored GraphQL answer could not be read: ', error);
    const code = VKCoreErrorCode.ERROR_READING_DATA_FROM_OFFLINE_GQL;
    throw new VKCoreError(code, toError(error).message, error);
  }
}
