/*
 * Turns the messages of a web worker into promises. A call is stored under its action name and
 * posted; the answer with the same name settles it, while progress messages go to the callback and
 * settle nothing. A worker error or the abort signal rejects the calls that are still waiting.
 */
import { isObject } from '../runtime/isObject.ts';

interface PendingCall {
  readonly resolve: (answer: unknown) => void;
  readonly reject: (reason: unknown) => void;
}

/**
 * Runs the engine in a worker, which answers each action with a message of the same name. Don't start an action again
 * before its previous call has ended.
 */
export class OcrWorker {
  readonly #worker: Worker;
  readonly #pendingCalls = new Map<unknown, PendingCall>();

  constructor(
    path: string,
    private readonly signal: AbortSignal,
    private readonly onProgress: (progress: Readonly<Record<string, unknown>>) => void,
  ) {
    // Throws before the worker is created, so an aborted scan doesn't start one.
    signal.throwIfAborted();
    this.#worker = new Worker(path);
    this.#worker.addEventListener('message', ({ data }) => this.#receive(data));
    this.#worker.addEventListener('error', ({ message }) =>
      this.#fail(new Error(message || 'The text recognition engine did not load')),
    );
    signal.addEventListener('abort', this.#stop);
  }

  call(action: string, payload: Readonly<Record<string, unknown>>): Promise<unknown> {
    return new Promise((resolve, reject) => {
      this.#pendingCalls.set(action, { resolve, reject });
      this.#worker.postMessage({ workerId: 'scan', jobId: action, action, payload });
    });
  }

  /**
   * Leaves waiting calls unsettled; `#stop` rejects them after closing.
   */
  close(): void {
    this.signal.removeEventListener('abort', this.#stop);
    this.#worker.terminate();
  }

  /**
   * As an arrow function in a field, it keeps `this` and is one reference, which
   * `removeEventListener` needs to find the listener.
   */
  readonly #stop = (): void => {
    this.close();
    this.#fail(this.signal.reason);
  };

  #fail(reason: unknown): void {
    for (const { reject } of this.#pendingCalls.values()) reject(reason);
    this.#pendingCalls.clear();
  }

  #receive(message: unknown): void {
    if (!isObject(message)) return;
    const { action, status, data } = message;
    if (status === 'progress') {
      if (isObject(data)) this.onProgress(data);
      return;
    }
    // An answer for which no call is waiting has no effect.
    const pendingCall = this.#pendingCalls.get(action);
    this.#pendingCalls.delete(action);
    if (status === 'resolve') pendingCall?.resolve(data);
    else pendingCall?.reject(new Error(`The text recognition engine failed at "${action}": ${data}`));
  }
}
