import { RepeatedRequests } from '../../connection/exchange.ts';
import type { Action } from '../../model/action.ts';
import type { Row } from '../../model/row.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { RemoteDataProvider } from '../remote/remoteDataProvider.ts';
import { isMethodDone } from '../replay/hooks.ts';
import { readDetails } from './createdByMethod.ts';
import { isUnanswered, wasNotProcessed } from './serverWrites.ts';

/**
 * Calls a method of the server. If the server may have received the call twice, and refuses the second one, checks
 * whether the first one has done the work. With `isRepeated`, an earlier attempt got no answer.
 */
export async function callMethod(
  row: Row,
  action: Action,
  parameters: unknown,
  isRepeated: boolean,
  signal?: AbortSignal,
): Promise<void> {
  const requests = Runtime.current.get(RepeatedRequests);
  const earlier = requests.count;
  try {
    await new RemoteDataProvider(signal).invokeCustomMethod(row, action, parameters);
  } catch (error) {
    const isRefused = !isUnanswered(error) && !wasNotProcessed(error);
    // Otherwise, another user has called the method.
    const arrivedTwice = isRepeated || requests.count > earlier;
    const server = isRefused && arrivedTwice ? await readDetails(row).catch(() => undefined) : undefined;
    if (!server || !isMethodDone.current(action.getName(), server.currentValues)) throw error;
  }
}
