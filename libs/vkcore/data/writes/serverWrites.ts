import { RestError } from '../../errors/restError.ts';
import { toError } from '../../errors/toError.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { Hook } from '../../runtime/hook.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { passTime } from '../../runtime/wait.ts';
import { WebStoreFactory } from '../../webstore/webStoreFactory.ts';
import { noteEndedWrite } from './staleReads.ts';

/** Milliseconds in which a server ends its work on a request whose line was lost. */
export const settlingTime = new Hook(10_000);

const unansweredKey = 'unanswered_write';

/**
 * Statuses that say nothing of the request itself: request timeout, too many requests, bad gateway, unavailable, gateway
 * timeout, and a network that wants its users to sign in first.
 */
const notTheServers: readonly number[] = [408, 429, 502, 503, 504, 511];

/** Whether nobody knows what became of a request. Any other status is an answer, also one that has no code of its own. */
export function isUnanswered(error: unknown): boolean {
  if (!(error instanceof RestError)) return false;
  const { errorCode, restResponse } = error;
  if (!restResponse) return errorCode === VKCoreErrorCode.NETWORK_UNKOWN_ERROR;
  return restResponse.status < 400 || notTheServers.includes(restResponse.status);
}

/** Whether an answer was not taken for one because it was "not found". */
export const wasNotFound = (error: unknown) =>
  error instanceof RestError &&
  error.child instanceof VKCoreError &&
  error.child.errorCode === VKCoreErrorCode.NOT_FOUND;

/** Lets a failure count as a lost answer. */
export function throwUnanswered(cause: unknown): never {
  throw new RestError(VKCoreErrorCode.NETWORK_UNKOWN_ERROR, toError(cause).message, cause);
}

const neverAsked: readonly unknown[] = [
  VKCoreErrorCode.UNAUTHORIZED,
  VKCoreErrorCode.SSO_COOKIE_EXPIRED,
  VKCoreErrorCode.ONLINE_REQUEST_MADE_WHILE_OFFLINE,
];

/** Whether the server was not asked: it wants the user to sign in again, or the device has gone offline. */
export const wasNotProcessed = (error: unknown) => error instanceof VKCoreError && neverAsked.includes(error.errorCode);

/**
 * For questions that follow a write: the server has done that one. When it wants the user to sign in again before it
 * answers, the write must not pass for one that was never sent.
 */
export function keepSent(error: unknown): never {
  if (wasNotProcessed(error)) return throwUnanswered(error);
  throw error;
}

/** Knows of writes that the server may still work on, though nobody will hear of them. */
class WritesInFlight {
  readonly #store = WebStoreFactory.getLocalStore();
  /**
   * When an answer was last lost, also of those that the run before still waited for. In `performance.now()`, since a phone
   * may set its clock the moment it is online again.
   */
  #lostAt: number | undefined;
  #count = 0;

  constructor(private readonly runtime: Runtime) {
    const lostAt = this.#store.get(unansweredKey);
    if (typeof lostAt === 'number') this.#lostAt = performance.now() - Math.max(0, Date.now() - lostAt);
  }

  get count(): number {
    return this.#count;
  }

  async send<T>(send: () => Promise<T>): Promise<T> {
    await this.settle();
    this.#count++;
    this.#note();
    try {
      return await send();
    } catch (error) {
      if (isUnanswered(error)) this.#lostAt = performance.now();
      throw error;
    } finally {
      this.#count--;
      this.#note();
      await noteEndedWrite(this.runtime);
    }
  }

  async settle(): Promise<void> {
    while (this.#lostAt !== undefined) {
      const lostAt = this.#lostAt;
      const left = settlingTime.current - (performance.now() - lostAt);
      if (left > 0) await passTime.current(left, this.runtime.ended);
      this.runtime.ended.throwIfAborted();
      if (this.#lostAt === lostAt) this.#lostAt = undefined;
    }
  }

  /** For the next run, should this one end now. */
  #note(): void {
    const lostAt = this.#count > 0 ? performance.now() : this.#lostAt;
    try {
      if (lostAt === undefined) this.#store.delete(unansweredKey);
      else this.#store.set(unansweredKey, Date.now() - (performance.now() - lostAt));
    } catch (error) {
      // A full device must not keep the write from being sent.
      VKCoreLogger.getLogger().error('A write on its way could not be noted: ', error);
    }
  }
}

/**
 * Sends a write. When the answer to one was lost, also by the end of the app, the next ones wait: the server may still work
 * on it, and would do it after them.
 */
export const sendWrite = <T>(send: () => Promise<T>): Promise<T> => Runtime.current.get(WritesInFlight).send(send);

/** The writes of a run of the app that are on their way. */
export const countWritesInFlight = (runtime: Runtime): number => runtime.get(WritesInFlight).count;

/**
 * Waits until the server must have ended its work on the last write without an answer. Fails when the run ends meanwhile:
 * what was to be sent would go out in the next one, for the user who has signed in there.
 */
export const untilServerSettled = (): Promise<void> => Runtime.current.get(WritesInFlight).settle();
