import { isInDemoMode } from '../definition/demoMode.ts';
import { isOnline } from '../device/deviceInfoProvider.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import type { IdleConnection } from './idleConnection.ts';
import { isSameSession, markSession } from './sessionMark.ts';

export const hasServer = (): boolean => isOnline() && !isInDemoMode();

/** Number of lists of values that are read at the same time. Leaves connections free for the user. */
const listsPerStep = 3;

/** A priming run. It ends for good when it's stopped, the user signs out or the network is lost. */
export class PrimingRun {
  /** Stored here because the priming run may outlast the app's `Runtime`. */
  readonly logger = VKCoreLogger.getLogger();
  /** Reads of lists of values, by URL. Many fields share a list. */
  readonly #lists = new Map<string, Promise<unknown>>();
  /** Reads of lists that share the next step. */
  #nextLists: (() => Promise<void>)[] = [];
  #listStep: Promise<unknown> | undefined;
  /** True if the run ended because the user must sign in again. Hundreds of further attempts could lock the account. */
  wasRefused = false;
  readonly #end = new AbortController();

  constructor(private readonly connection: IdleConnection) {
    markSession();
  }

  end(): void {
    this.#end.abort(new Error('Priming was interrupted'));
  }

  isOver(): boolean {
    if (!this.#end.signal.aborted && !(isSameSession() && hasServer())) this.end();
    return this.#end.signal.aborted;
  }

  throwIfOver(): void {
    if (this.isOver()) throw this.#end.signal.reason;
  }

  /** Whether the data that the current step has read must not be stored. The step is then repeated. */
  isOvertaken(): boolean {
    this.throwIfOver();
    return this.connection.isOutdated;
  }

  /** Runs a step. All work that sends requests or stores answers must be part of one. Steps must be repeatable. */
  step<T>(work: () => Promise<T>): Promise<T> {
    return this.connection.runStep(async () => {
      this.throwIfOver();
      const result = await work().finally(() => {
        this.wasRefused ||= this.connection.isRefused;
        if (this.wasRefused) this.end();
      });
      // If a request fails, some readers return nothing instead of rejecting.
      this.throwIfOver();
      return result;
    }, this.#end.signal);
  }

  /** Reads a list of values, unless the run has already read the one at this URL. */
  async readList(url: string | undefined, read: () => Promise<void>): Promise<void> {
    const reading = (url !== undefined && this.#lists.get(url)) || this.#readWithOthers(read);
    if (url !== undefined) this.#lists.set(url, reading);
    await reading;
  }

  /** Lists are small, but there are dozens. One by one, they'd take long on a slow connection. */
  #readWithOthers(read: () => Promise<void>): Promise<unknown> {
    if (this.#nextLists.length === listsPerStep) this.#nextLists = [];
    const lists = this.#nextLists;
    lists.push(read);
    if (lists.length > 1 && this.#listStep) return this.#listStep;
    this.#listStep = this.step(() => {
      if (this.#nextLists === lists) this.#nextLists = [];
      return Promise.all(lists.map((each) => each()));
    });
    return this.#listStep;
  }

  /** Runs work whose failure doesn't affect the rest of the run. */
  async attempt(logMessage: string, work: () => Promise<unknown>): Promise<void> {
    try {
      await work();
    } catch (error) {
      this.throwIfOver();
      this.logger.error(logMessage, error);
    }
  }
}
