import { RestError } from '../../errors/restError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { Hook } from '../../runtime/hook.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { wait } from '../../runtime/wait.ts';
import { WebStoreFactory } from '../../webstore/webStoreFactory.ts';

/** Milliseconds in which a server ends its work on a request whose line was lost. */
export const settlingTime = new Hook(10_000);

const unansweredKey = 'unanswered_write';

/** Answers that somebody on the way gives in the server's place. */
const notTheServers: readonly unknown[] = [
  VKCoreErrorCode.REQUEST_TIMEOUT,
  VKCoreErrorCode.BAD_GATEWAY,
  VKCoreErrorCode.SERVICE_UNAVAILABLE,
  VKCoreErrorCode.GATEWAY_TIMEOUT,
];

/** Whether nobody knows what became of a request. */
export function isUnanswered(error: unknown): boolean {
  if (!(error instanceof RestError)) return false;
  const { errorCode } = error;
  return errorCode === VKCoreErrorCode.NETWORK_UNKOWN_ERROR || notTheServers.includes(errorCode);
}

/**
 * Sends a write. When the answer to one was lost, also by the end of the app, the next ones wait: the server may still work
 * on it, and would do it after them.
 */
export async function sendWrite<T>(send: () => Promise<T>): Promise<T> {
  await settle();
  const store = WebStoreFactory.getLocalStore();
  store.set(unansweredKey, Date.now());
  try {
    const answer = await send();
    store.delete(unansweredKey);
    return answer;
  } catch (error) {
    if (isUnanswered(error)) store.set(unansweredKey, Date.now());
    else store.delete(unansweredKey);
    throw error;
  }
}

/**
 * Waits until the server must have ended its work on the last write without an answer. Fails when the run ends meanwhile:
 * what was to be sent would go out in the next one, for whoever has signed in there.
 */
export async function settle(): Promise<void> {
  const { ended } = Runtime.current;
  const last = WebStoreFactory.getLocalStore().get(unansweredKey);
  const left = typeof last === 'number' ? last + settlingTime.current - Date.now() : 0;
  if (left > 0) await wait(Math.min(left, settlingTime.current), ended);
  ended.throwIfAborted();
}
