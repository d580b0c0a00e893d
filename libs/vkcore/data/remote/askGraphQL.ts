import { ConnectionManagerFactory } from '../../connection/connectionManager.ts';
import { RestError } from '../../errors/restError.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import type { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { isObject } from '../../runtime/isObject.ts';
import { watchUser } from '../../runtime/watchUser.ts';
import type { RecordValues } from '../../util/values.ts';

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
