import { getRequestHandler } from '../../definition/serverAnswers.ts';
import { RestError } from '../../errors/restError.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import type { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { createUserCheck } from '../../runtime/createUserCheck.ts';
import { isObject } from '../../runtime/isObject.ts';
import { isSameKey } from '../../util/keys.ts';
import type { RecordValues } from '../../util/values.ts';
import { readListRange } from './listRange.ts';

export interface GraphQLBody {
  readonly data: RecordValues;
}

/**
 * Sends a query. Rejects with `code` unless the service has answered all of it. `description` names the request in the
 * error message.
 */
export async function askGraphQL(query: string, description: string, code: VKCoreErrorCode): Promise<GraphQLBody> {
  const throwIfUserChanged = createUserCheck();
  const handler = await getRequestHandler();
  const answer = await handler.getGraphQLResponse(query).finally(throwIfUserChanged);
  const { ok, data: body } = answer;
  const { data, errors } = isObject(body) ? body : {};
  const faults = Array.isArray(errors) ? errors.filter(isObject) : [];
  // Every query requests at least one field, so an empty answer can't come from the service itself.
  if (ok && faults.length === 0 && isObject(data) && Object.keys(data).length > 0) return { data };
  const reasons = faults.map(({ message }, index) => `,\n (${index + 1}) ${message}`).join('');
  // This cause tells the log which part of the message comes from the server.
  const cause = new RestError(code, reasons);
  cause.setRestResponse(answer);
  throw new VKCoreError(code, `GQL error(s) returned from remote ${description}${reasons}`, cause);
}

interface GraphQLPage {
  /** Creates the query for a part of the list. */
  readonly createQuery: (offset: number, limit: number) => string | Promise<string>;
  readonly offset: number;
  readonly limit: number;
  readonly keyName: string;
  /** Key of the record, if only one is requested. */
  readonly key?: unknown;
}

/**
 * Smallest page size of any service. If an answer has fewer records, the list is complete, which saves most short lists
 * a second request.
 */
const smallestPage = 10;

/** Like `askGraphQL`, for all records between two positions of a list. The service may return them in smaller pages. */
export async function askGraphQLPage(
  { createQuery, offset, limit, keyName, key }: GraphQLPage,
  requestDescription: string,
  code: VKCoreErrorCode,
): Promise<GraphQLBody & { readonly hasMore: boolean }> {
  let firstData: RecordValues | undefined;
  const request = async (from: number, count: number) => {
    const { data } = await askGraphQL(await createQuery(from, count), requestDescription, code);
    firstData ??= data;
    const [list] = Object.values(data);
    const nodes: readonly unknown[] = isObject(list) && Array.isArray(list.nodes) ? list.nodes : [];
    // The service itself doesn't report whether there are more.
    const hasMore = nodes.length < Math.min(count, smallestPage) ? false : undefined;
    return { items: nodes.filter(isObject), count: nodes.length, hasMore, limit: undefined };
  };
  const { items, hasMore } = await readListRange(request, offset, limit, (record) => record[keyName]);
  const nodes = key === undefined ? items : items.filter((record) => isSameKey(record[keyName], key));
  // Otherwise another record would be shown in place of the requested one, and receive its changes.
  if (nodes.length === 0 && items.length > 0)
    throw new VKCoreError(code, 'GQL returned other records than the requested one');
  const data = Object.entries(firstData ?? {}).map(([name, list]) => {
    return [name, isObject(list) && 'nodes' in list ? { ...list, nodes } : list];
  });
  return { data: Object.fromEntries(data), hasMore: hasMore && key === undefined && limit > 0 };
}
