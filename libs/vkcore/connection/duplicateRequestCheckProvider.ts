import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { Runtime } from '../runtime/runtime.ts';

/** A caller that is waiting for the outcome of a shared request. */
export class DuplicateCheckRequest {
  constructor(
    readonly key: string,
    readonly resolve: (value: unknown) => void,
    readonly reject: (error: unknown) => void,
  ) {}
}

/** Lets callers that start the same expensive download at the same time share one request. */
export class DuplicateRequestCheckProvider {
  /** Waiting callers by key. Undefined if the shared request is settled. */
  readonly requestMap = new Map<string, DuplicateCheckRequest[] | undefined>();
  /** Fetched in advance, because a request may outlast the runtime. */
  readonly #logger = VKCoreLogger.getLogger();

  /** Each user gets a new instance, so that nobody joins a request made in another user's name. */
  static getInstance(): DuplicateRequestCheckProvider {
    return Runtime.current.getOfUser(DuplicateRequestCheckProvider);
  }

  /** Returns the outcome of `work`, or of the request that is already in progress for the key. */
  share<T>(key: string, work: () => Promise<T>): Promise<T> {
    return new Promise<T>((resolve, reject) => {
      // All callers expect the same type of value for a key.
      const request = new DuplicateCheckRequest(key, (value) => resolve(value as T), reject);
      if (this.isDuplicateRequest(key)) {
        this.stageRequest(key, request);
        return;
      }
      this.initRequest(key, request);
      // The promise also catches errors that `work` throws synchronously, so that no caller is left waiting.
      new Promise<T>((done) => done(work())).then(
        (value) => this.resolveAndRemove(key, value),
        (error: unknown) => this.rejectAndRemove(key, error),
      );
    });
  }

  isDuplicateRequest(key: string): boolean {
    return this.requestMap.get(key) !== undefined;
  }

  initRequest(key: string, request: DuplicateCheckRequest): void {
    this.#logger.info(`>>>>  initRequest ${key}`);
    this.stageRequest(key, request);
  }

  stageRequest(key: string, request: DuplicateCheckRequest): void {
    this.#logger.info(`DuplicateRequestCheckProvider::  stageRequest ${key}`);
    const waiting = this.requestMap.get(key);
    if (waiting) waiting.push(request);
    else this.requestMap.set(key, [request]);
  }

  resolveAndRemove(key: string, value: unknown): void {
    this.#settle(key, 'resolved', (request) => request.resolve(value));
  }

  rejectAndRemove(key: string, error: unknown): void {
    this.#settle(key, 'rejected', (request) => request.reject(error));
  }

  #settle(key: string, outcome: string, settle: (request: DuplicateCheckRequest) => void): void {
    const waiting = this.requestMap.get(key);
    if (!waiting) return;
    this.requestMap.set(key, undefined);
    for (const request of waiting) settle(request);
    this.#logger.info(`DuplicateRequestCheckProvider:: ${outcome} ${key} ${waiting.length} promise(s)`);
  }
}
