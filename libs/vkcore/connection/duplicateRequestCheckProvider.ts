import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { Runtime } from '../runtime/runtime.ts';

/** A caller that waits for the outcome of a shared request. */
export class DuplicateCheckRequest {
  constructor(
    readonly key: string,
    readonly resolve: (value: unknown) => void,
    readonly reject: (error: unknown) => void,
  ) {}
}

/** Lets callers that ask for the same expensive download at the same time share one request. */
export class DuplicateRequestCheckProvider {
  /** Who waits, by key. Nobody and nothing does once the shared request is settled: the key then holds no list. */
  readonly requestMap = new Map<string, DuplicateCheckRequest[] | undefined>();
  /** A request may end after the run of the app. */
  readonly #logger = VKCoreLogger.getLogger();

  /** Nobody joins a request that was made in another user's name. */
  static getInstance(): DuplicateRequestCheckProvider {
    return Runtime.current.getOfUser(DuplicateRequestCheckProvider);
  }

  /** The outcome of `work`, or of the same work that somebody else began before. */
  share<T>(key: string, work: () => Promise<T>): Promise<T> {
    return new Promise<T>((resolve, reject) => {
      // A key stands for one kind of value.
      const request = new DuplicateCheckRequest(key, (value) => resolve(value as T), reject);
      if (this.isDuplicateRequest(key)) {
        this.stageRequest(key, request);
        return;
      }
      this.initRequest(key, request);
      // However the work fails, at once too, nobody is left waiting.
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
