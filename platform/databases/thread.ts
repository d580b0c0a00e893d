import type { DatabaseDriver } from './files.ts';
import { DatabaseError, type SqlValue } from './index.ts';
import type { DatabaseAnswer, DatabaseRequest } from './messages.ts';
import type { Connection } from './queue.ts';
import type { StatementResult } from './statement.ts';

interface Call {
  resolve(result: StatementResult): void;
  reject(error: unknown): void;
}

/**
 * The page's connection to the worker that runs SQLite. Calls made without waiting are sent in one message. Aborting
 * `end` ends the worker and rejects all its calls with the reason. If the worker fails, it aborts `end`.
 */
export class DatabaseThread implements DatabaseDriver {
  readonly #worker = new Worker(new URL('./databases.worker.ts', import.meta.url), { type: 'module' });
  /** Unanswered calls, grouped by message. */
  readonly #sentCalls: (readonly Call[])[] = [];
  /** Requests of the next message, and their calls. */
  #requests: DatabaseRequest[] = [];
  #calls: Call[] = [];
  #connectionCount = 0;

  constructor(private readonly end: AbortController) {
    this.#worker.addEventListener('message', ({ data }: MessageEvent<readonly DatabaseAnswer[]>) => this.#settle(data));
    this.#worker.addEventListener('error', ({ message = 'it was not loaded' }) => {
      end.abort(new DatabaseError('closed', `The databases' worker failed: ${message}`));
    });
    end.signal.addEventListener('abort', () => {
      this.terminate();
      for (const { reject } of this.#sentCalls.flat()) reject(end.signal.reason);
    });
  }

  /** Must be called before anything else. Rejects with "in-use" while another worker has the files open. */
  openFiles(): Promise<unknown> {
    return new Promise((resolve, reject) => {
      this.#sentCalls.push([{ resolve, reject }]);
      this.#worker.postMessage([]);
    });
  }

  terminate(): void {
    this.#worker.terminate();
  }

  async connect(path: string, key: string | undefined): Promise<Connection> {
    const connection = ++this.#connectionCount;
    await this.#call({ type: 'connect', connection, path, key });
    const call = async (type: 'begin' | 'commit' | 'rollback' | 'close') => {
      await this.#call({ type, connection });
    };
    return {
      begin: () => call('begin'),
      commit: () => call('commit'),
      rollback: () => call('rollback'),
      execute: (sql, params) => this.#execute(connection, sql, params),
      close: async () => {
        if (!this.end.signal.aborted) await call('close');
      },
    };
  }

  async remove(path: string): Promise<void> {
    await this.#call({ type: 'remove', path });
  }

  #execute(connection: number, sql: string, values: readonly SqlValue[]): Promise<StatementResult> {
    const lastRequest = this.#requests.at(-1);
    // Copied, since the caller may reuse the list for the next statement.
    const params = [...values];
    if (lastRequest?.type !== 'execute' || lastRequest.connection !== connection || lastRequest.sql !== sql) {
      return this.#call({ type: 'execute', connection, sql, params: [params] });
    }
    lastRequest.params.push(params);
    return this.#addCall();
  }

  #call(request: DatabaseRequest): Promise<StatementResult> {
    if (this.#requests.length === 0) queueMicrotask(() => this.#send());
    this.#requests.push(request);
    return this.#addCall();
  }

  #addCall(): Promise<StatementResult> {
    return new Promise((resolve, reject) => {
      this.#calls.push({ resolve, reject });
    });
  }

  #send(): void {
    const [requests, calls] = [this.#requests, this.#calls];
    this.#requests = [];
    this.#calls = [];
    try {
      this.end.signal.throwIfAborted();
      this.#worker.postMessage(requests);
      this.#sentCalls.push(calls);
    } catch (error) {
      // Some values can't be sent, such as functions.
      for (const { reject } of calls) reject(error);
    }
  }

  #settle(answers: readonly DatabaseAnswer[]): void {
    const calls = this.#sentCalls.shift() ?? [];
    answers.forEach((answer, index) => {
      if ('code' in answer) calls[index]?.reject(new DatabaseError(answer.code, answer.message));
      else calls[index]?.resolve(answer);
    });
  }
}
