import { ConnectionManagerFactory } from '../../connection/connectionManager.ts';
import { RestError } from '../../errors/restError.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import type { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { isObject } from '../../runtime/isObject.ts';
import { watchUser } from '../../runtime/watchUser.ts';
import { isSameKey } from '../../util/keys.ts';
import type { RecordValues } from '../../util/values.ts';
import { readStretch } from './stretch.ts';

export interface GraphQLBody {
  readonly data: RecordValues;
}

/** Sends a query. Fails with `code` unless all of it was answered; `asked` says what for. */
export async function askGraphQL(query: string, asked: string, code: VKCoreErrorCode): Promise<GraphQLBody> {
  const throwIfLeft = watchUser();
  const handler = (await ConnectionManagerFactory.getConnectionManager()).getRequestHandler();
  const answer = await handler.getGraphQLResponse(query).finally(throwIfLeft);
  const { ok, data: body } = answer;
  const { data, errors } = isObject(body) ? body : {};
  const faults = Array.isArray(errors) ? errors.filter(isObject) : [];
  // Every query names something, so the service's own answer is never without members.
  if (ok && faults.length === 0 && isObject(data) && Object.keys(data).length > 0) return { data };
  const reasons = faults.map(({ message }, index) => `,\n (${index + 1}) ${message}`).join('');
  // By this cause the log knows which words are the server's.
  const cause = new RestError(code, reasons);
  cause.setRestResponse(answer);
  throw new VKCoreError(code, `GQL error(s) returned from remote ${asked}${reasons}`, cause);
}

interface GraphQLPage {
  /** The query for some places of the list. */
  readonly write: (offset: number, limit: number) => string | Promise<string>;
  readonly offset: number;
  readonly limit: number;
  readonly keyName: string;
  /** Of the one record that is wanted. */
  readonly key?: unknown;
}

/** No service gives so few records at a time unless there are no others. That saves most short lists a second request. */
const fewest = 10;

/** As `askGraphQL`, for all records that a list has between two places: the service may give fewer at a time. */
export async function askGraphQLPage(
  { write, offset, limit, keyName, key }: GraphQLPage,
  asked: string,
  code: VKCoreErrorCode,
): Promise<GraphQLBody & { readonly hasMore: boolean }> {
  let first: RecordValues | undefined;
  const ask = async (from: number, count: number) => {
    const { data } = await askGraphQL(await write(from, count), asked, code);
    first ??= data;
    const [list] = Object.values(data);
    const nodes: readonly unknown[] = isObject(list) && Array.isArray(list.nodes) ? list.nodes : [];
    // The service does not say so itself.
    const hasMore = nodes.length < Math.min(count, fewest) ? false : undefined;
    return { items: nodes.filter(isObject), count: nodes.length, hasMore, limit: undefined };
  };
  const { items, hasMore } = await readStretch(ask, offset, limit, (record) => record[keyName]);
  const nodes = key === undefined ? items : items.filter((record) => isSameKey(record[keyName], key));
  // Shown in its place, one of the others would get its changes.
  if (nodes.length === 0 && items.length > 0)
    throw new VKCoreError(code, 'GQL lists other records than the wanted one');
  const data = Object.entries(first ?? {}).map(([name, list]) => {
    return [name, isObject(list) && 'nodes' in list ? { ...list, nodes } : list];
  });
  return { data: Object.fromEntries(data), hasMore: hasMore && key === undefined && limit > 0 };
}
