/*
 * Stores GraphQL answers on the device and rebuilds them. Writing splits an answer into flat
 * records and a description of their nesting; reading joins the two again. Both sides identify the
 * answer by a URL made from the prefix and the request text, so they must be given the same text.
 */
import { MetadataProvider } from '../../../definition/metadataProvider.ts';
import { VKCoreErrorCode } from '../../../errors/vkCoreErrorCode.ts';
import { loggedWithCode } from '../../../log/attempts.ts';
import type { PersistenceManager } from '../../../offline/persistenceManager.ts';
import { registerAnswer } from '../storedAnswers.ts';
import { GQLResponseCollection } from './gqlResponseCollection.ts';
import {
  encodeURL,
  flattenNestedGraphQLResponse,
  type GraphQLData,
  reconstructGraphqlResponse,
} from './offlineGraphQLProcessor.ts';

/** Returns false if the device has no space for the answer. */
export async function storeGraphQLAnswer(
  manager: PersistenceManager,
  prefixUrl: string,
  requestText: string,
  answer: GraphQLData,
  hasMore: boolean,
): Promise<boolean> {
  const urlId = await registerAnswer(manager, {
    url: encodeURL(prefixUrl, requestText),
    objectType: 'graphQL',
    hasMore,
  });
  // Stops before anything is flattened, because the records are stored under this ID.
  if (urlId === undefined) return false;
  const [{ nestedInfo, data }, provider] = await Promise.all([
    flattenNestedGraphQLResponse(answer),
    MetadataProvider.getInstance(),
  ]);
  const groups = [...data].flatMap(([name, values]) => {
    const type = provider.findType(name);
    return type ? [{ type, values }] : [];
  });
  await manager.storeGraphQLAnswer(urlId, groups, nestedInfo);
  return true;
}

/** Returns undefined if there is no stored answer. */
export async function readGraphQLAnswer(
  manager: PersistenceManager,
  prefixUrl: string,
  requestText: string,
  countsAccess = false,
): Promise<GQLResponseCollection | undefined> {
  const { id, hasMore, timestamp: cachedAt } = await manager.findUrl(encodeURL(prefixUrl, requestText));
  // An ID of 0 means that the URL isn't registered, which callers can tell apart from an answer
  // without records.
  if (id === 0) return undefined;
  const nestedInfo = await manager.getGraphQLNestedInfo(id);
  // The URL is known but has no nesting, so the collection is empty and keeps its defaults:
  // `hasMore` is false and `cachedAt` undefined.
  if (!nestedInfo) return new GQLResponseCollection();
  const records = await manager.getObjectsFromUrl(id, countsAccess);
  return Object.assign(await reconstructGraphqlResponse(manager, nestedInfo, records), { hasMore, cachedAt });
}

/** Adds an error code to errors that have none. */
export const withReadErrorCode = <T>(work: () => Promise<T>): Promise<T> =>
  loggedWithCode('Failed to read a stored GraphQL answer: ', VKCoreErrorCode.ERROR_READING_DATA_FROM_OFFLINE_GQL, work);
