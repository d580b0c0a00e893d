import { markReplayRequest } from '../http/marks.ts';
import { _cloneResponse } from '../http/records.ts';
import { logger } from '../logger.ts';
import type { UndoRedoRecord } from './changes.ts';
import { type SyncEventType, type SyncListener, SyncListeners } from './listeners.ts';
import type { SyncLog, SyncLogEntry } from './syncLog.ts';

export interface SyncOptions {
  /** Addresses that are asked for their OPTIONS before the first request goes to them. "disabled" asks none. */
  readonly preflightOptionsRequest?: string | RegExp;
  /** In milliseconds. */
  readonly preflightOptionsRequestTimeout?: number;
}

/** Why a sync ended early. The request and all behind it stay in the log. */
export interface SyncFailure {
  readonly error: unknown;
  readonly requestId?: string;
  readonly request?: Request;
  readonly response?: Response;
}

const IN_PROGRESS = 'Cannot start sync while sync is in progress';
const SPOILT = 'The file was not kept whole on this device, and has to be chosen again';
const TIMED_OUT = 'Preflight OPTIONS request timed out';

const isWrite = ({ request: { method } }: SyncLogEntry) => method !== 'GET' && method !== 'HEAD';

const hasPreflight = (url: string, pattern: string | RegExp | undefined) =>
  url !== '' && pattern !== 'disabled' && url.search(pattern ?? '') >= 0;

/** Sends what was done without network, in order, when it is asked to. */
export class PersistenceSyncManager {
  readonly #listeners = new SyncListeners();
  #isSyncing = false;

  constructor(
    readonly log: SyncLog,
    /** Past all registrations. */
    readonly browserFetch: (request: Request) => Promise<Response>,
  ) {}

  addEventListener(type: SyncEventType, listener: SyncListener, scope?: string | RegExp): void {
    this.#listeners.add(type, listener, scope);
  }

  removeEventListener(type: SyncEventType, listener: SyncListener): void {
    this.#listeners.remove(type, listener);
  }

  insertRequest(
    request: Request,
    { undoRedoDataArray }: { readonly undoRedoDataArray?: readonly (UndoRedoRecord | null | undefined)[] } = {},
  ): Promise<void> {
    return this.log.insert(request, undoRedoDataArray);
  }

  /** Undefined when the log has no such request. */
  async removeRequest(requestId: string): Promise<Request | undefined> {
    const request = await this.log.find(requestId);
    return request && this.log.remove(requestId, request);
  }

  getSyncLog(): Promise<SyncLogEntry[]> {
    return this.log.read();
  }

  /** Writes go first. Rejects with a `SyncFailure`. */
  async sync(options: SyncOptions = {}): Promise<void> {
    if (this.#isSyncing) throw IN_PROGRESS;
    this.#isSyncing = true;
    try {
      // Another page of the same site works through the same log.
      if (!globalThis.navigator?.locks) return await this.#processAll(options);
      await navigator.locks.request('persist-sync', { ifAvailable: true }, async (lock) => {
        if (!lock) throw IN_PROGRESS;
        await this.#processAll(options);
      });
    } finally {
      this.#isSyncing = false;
    }
  }

  async #processAll(options: SyncOptions): Promise<void> {
    const entries = await this.log.read();
    const ordered = [...entries.filter(isWrite), ...entries.filter((entry) => !isWrite(entry))];
    const preflighted = new Set<string>();
    for (const entry of ordered) {
      // The user may have taken it back meanwhile.
      const isThere = await this.log.find(entry.requestId);
      if (isThere && (await this.#process(entry, options, preflighted))) return;
    }
    logger.log('Sync finished, no requests in sync log');
  }

  /** Whether a listener ended the sync. */
  async #process(entry: SyncLogEntry, options: SyncOptions, preflighted: Set<string>) {
    const { requestId, request: stored } = entry;
    let request = stored;
    const fail = (error: unknown, response?: Response): SyncFailure => ({
      error,
      requestId,
      request: copy,
      ...(response && { response }),
    });
    let copy = request.clone();
    const guard = async <Result>(work: Promise<Result>) => {
      try {
        return await work;
      } catch (error) {
        throw fail(error);
      }
    };
    const { url } = request;
    const before = await guard(
      this.#listeners.dispatch('beforeSyncRequest', url, () => ({ requestId, request: stored.clone() })),
    );
    if (before?.action === 'stop') return true;
    if (before?.action === 'skip') {
      await this.log.remove(requestId, request);
      return false;
    }
    if (before?.action === 'replay' && before.request) request = before.request;
    else if (entry.isSpoilt) throw fail(SPOILT);
    copy = request.clone();
    const isAnswered = await this.#preflight(request.url, options, preflighted);
    if (!isAnswered) throw fail(TIMED_OUT, new Response(null, { status: 504, statusText: TIMED_OUT }));
    markReplayRequest(request, true);
    const response = await guard('window' in globalThis ? fetch(request) : this.browserFetch(request));
    if (response.status >= 400) {
      if (isWrite(entry)) throw fail(response.statusText, response.clone());
      // Nothing is lost with a read, and what is gone would be refused each time.
      logger.warn(`Not read again: ${url}`, response.status);
      await this.log.remove(requestId, request);
      return false;
    }
    const getEvent = () => ({
      requestId,
      request: copy.clone(),
      response: _cloneResponse(response, { url: copy.url }),
    });
    const after = await guard(this.#listeners.dispatch('syncRequest', url, getEvent));
    if (after?.action === 'stop') return true;
    await this.log.remove(requestId, request);
    return false;
  }

  /** False when no answer came in time. Without a connection the request itself tells. */
  async #preflight(url: string, options: SyncOptions, preflighted: Set<string>): Promise<boolean> {
    if (!hasPreflight(url, options.preflightOptionsRequest) || preflighted.has(url)) return true;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const timeout = new Promise<boolean>((resolve) => {
      timer = setTimeout(() => resolve(false), options.preflightOptionsRequestTimeout ?? 60_000);
    });
    const answer = this.browserFetch(new Request(url, { method: 'OPTIONS' })).then(
      () => {
        preflighted.add(url);
        return true;
      },
      () => true,
    );
    const isAnswered = await Promise.race([answer, timeout]);
    clearTimeout(timer);
    return isAnswered;
  }
}
