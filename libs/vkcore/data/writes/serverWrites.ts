import { RestError } from '../../errors/restError.ts';
import { toError } from '../../errors/toError.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { Hook } from '../../runtime/hook.ts';
import { isObject } from '../../runtime/isObject.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { passTime } from '../../runtime/wait.ts';
import { WebStoreFactory } from '../../webstore/webStoreFactory.ts';
import { hasCode } from '../remote/writes/failures.ts';
import { noteEndedWrite } from './staleReads.ts';

/** Milliseconds after which a server has finished processing a request whose connection was lost. */
export const settlingTime = new Hook(10_000);

const unansweredKey = 'unanswered_write';

/** Milliseconds after which a request of an earlier run of the app can no longer be on its way to the server. */
const maxTransferTime = 5 * 60_000;

/**
 * Statuses that don't tell whether the server has processed the request: request timeout, too many requests, bad
 * gateway, unavailable, gateway timeout, and a network that requires users to sign in first.
 */
const inconclusiveStatuses: readonly number[] = [408, 429, 502, 503, 504, 511];

/**
 * Whether the outcome of a request is unknown. Any other status is an answer, even if it has no error code of its own.
 */
export function isUnanswered(error: unknown): boolean {
  if (!(error instanceof RestError)) return false;
  const { errorCode, restResponse } = error;
  if (!restResponse) return errorCode === VKCoreErrorCode.NETWORK_UNKOWN_ERROR;
  return restResponse.status < 400 || inconclusiveStatuses.includes(restResponse.status);
}

/** Whether a request counts as unanswered because the response was "not found". */
export const wasNotFound = (error: unknown) =>
  error instanceof RestError && hasCode(error.child, VKCoreErrorCode.NOT_FOUND);

/** Makes a failure count as a lost answer. */
export function throwUnanswered(cause: unknown): never {
  throw new RestError(VKCoreErrorCode.NETWORK_UNKOWN_ERROR, toError(cause).message, cause);
}

const notProcessedCodes: readonly unknown[] = [
  VKCoreErrorCode.UNAUTHORIZED,
  VKCoreErrorCode.SSO_COOKIE_EXPIRED,
  VKCoreErrorCode.ONLINE_REQUEST_MADE_WHILE_OFFLINE,
];

/** Whether the server hasn't processed the request, because the user must sign in again or the device is offline. */
export const wasNotProcessed = (error: unknown) =>
  error instanceof VKCoreError && notProcessedCodes.includes(error.errorCode);

/**
 * Error handler for requests that follow a successful write. If the server requires another sign-in before it answers
 * them, the write must not count as unsent.
 */
export function keepSent(error: unknown): never {
  if (wasNotProcessed(error)) return throwUnanswered(error);
  throw error;
}

/**
 * Counts writes in flight, and remembers when an answer was last lost, because the server may still be processing that
 * write.
 */
class WritesInFlight {
  readonly #store = WebStoreFactory.getLocalStore();
  /**
   * Time at which an answer was last lost, including answers that the previous run of the app was waiting for. Measured
   * by `performance.now()`, because phones may adjust their clocks when they come online.
   */
  #lostAt: number | undefined;
  #count = 0;

  constructor(private readonly runtime: Runtime) {
    const stored = this.#store.get(unansweredKey);
    // Earlier releases have stored only the time.
    const { at, isInFlight = false } = isObject(stored) ? stored : { at: stored };
    if (typeof at !== 'number') return;
    const age = Math.max(0, Date.now() - at);
    const mayBeOnItsWay = isInFlight === true && age < maxTransferTime;
    this.#lostAt = performance.now() - (mayBeOnItsWay ? 0 : age);
  }

  get count(): number {
    return this.#count;
  }

  async send<T>(send: () => Promise<T>): Promise<T> {
    await this.settle();
    this.#count++;
    this.#storeForNextRun();
    try {
      return await send();
    } catch (error) {
      if (isUnanswered(error)) this.#lostAt = performance.now();
      throw error;
    } finally {
      this.#count--;
      this.#storeForNextRun();
      await noteEndedWrite(this.runtime);
    }
  }

  async settle(): Promise<void> {
    while (this.#lostAt !== undefined) {
      const lostAt = this.#lostAt;
      const remaining = settlingTime.current - (performance.now() - lostAt);
      if (remaining > 0) await passTime.current(remaining, this.runtime.ended);
      this.runtime.ended.throwIfAborted();
      if (this.#lostAt === lostAt) this.#lostAt = undefined;
    }
  }

  /** Lets the next run of the app know about writes in flight, in case this one ends now. */
  #storeForNextRun(): void {
    const lostAt = this.#lostAt;
    try {
      if (this.#count > 0) this.#store.set(unansweredKey, { at: Date.now(), isInFlight: true });
      else if (lostAt === undefined) this.#store.delete(unansweredKey);
      else this.#store.set(unansweredKey, { at: Date.now() - (performance.now() - lostAt), isInFlight: false });
    } catch (error) {
      // A full device must not keep the write from being sent.
      VKCoreLogger.getLogger().error('Failed to store that a write is in flight: ', error);
    }
  }
}

/**
 * Sends a write. If the answer to an earlier write was lost, even by the end of the app, waits first: the server may
 * still be processing that one, and must finish it before the next.
 */
export const sendWrite = <T>(send: () => Promise<T>): Promise<T> => Runtime.current.get(WritesInFlight).send(send);

/** Returns the number of writes that are in flight in a run of the app. */
export const countWritesInFlight = (runtime: Runtime): number => runtime.get(WritesInFlight).count;

/**
 * Waits until the server must have finished processing the last unanswered write. Rejects if the run of the app ends in
 * the meantime. Otherwise, the caller would send its request in the next run, as the user who has signed in there.
 */
export const untilServerSettled = (): Promise<void> => Runtime.current.get(WritesInFlight).settle();
