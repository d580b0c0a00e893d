import { markReplayRequest } from '../http/marks.ts';
import { _cloneResponse } from '../http/records.ts';
import { logger } from '../logger.ts';
import type { UndoRedoRecord } from './changes.ts';
import { type SyncEventType, type SyncListener, SyncListeners } from './listeners.ts';
import type { SyncLog, SyncLogEntry } from './syncLog.ts';

export interface SyncOptions {
  /**
   * Pattern for URLs that get an OPTIONS request before the first request is sent to them. "disabled" turns this off.
   */
  readonly preflightOptionsRequest?: string | RegExp;
  /** In milliseconds. */
  readonly preflightOptionsRequestTimeout?: number;
}

/** The reason why a sync ended early. The request and all later ones stay in the log. */
export interface SyncFailure {
  readonly error: unknown;
  readonly requestId?: string;
  readonly request?: Request;
  readonly response?: Response;
}

const IN_PROGRESS = 'Cannot start sync while sync is in progress';
const DAMAGED_FILE = 'The file was not kept whole on this device, and has to be chosen again';
const TIMED_OUT = 'Preflight OPTIONS request timed out';

const isWrite = ({ request: { method } }: SyncLogEntry) => method !== 'GET' && method !== 'HEAD';

const needsPreflight = (url: string, pattern: string | RegExp | undefined) =>
  url !== '' && pattern !== 'disabled' && url.search(pattern ?? '') >= 0;

/** Sends the requests that were made offline, in order, when `sync` is called. */
export class PersistenceSyncManager {
  readonly #listeners = new SyncListeners();
  #isSyncing = false;

  constructor(
    readonly log: SyncLog,
    /** Sends a request directly to the network, without any registration. */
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

  /** Undefined if the log doesn't contain the request. */
  async removeRequest(requestId: string): Promise<Request | undefined> {
    const request = await this.log.find(requestId);
    return request && this.log.remove(requestId, request);
  }

  getSyncLog(): Promise<SyncLogEntry[]> {
    return this.log.read();
  }

  /** Sends writes first. Rejects with a `SyncFailure`, or with a text if another sync is in progress. */
  async sync(options: SyncOptions = {}): Promise<void> {
    if (this.#isSyncing) throw IN_PROGRESS;
    this.#isSyncing = true;
    try {
      // Another page of the same site may be sending the same log.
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
      // The user may have withdrawn the request in the meantime.
      const pendingRequest = await this.log.find(entry.requestId);
      if (pendingRequest && (await this.#process(entry, options, preflighted))) return;
    }
    logger.log('Sync finished, no requests in sync log');
  }

  /** Returns whether a listener has ended the sync. */
  async #process(entry: SyncLogEntry, options: SyncOptions, preflighted: Set<string>) {
    const { requestId, request: storedRequest } = entry;
    let request = storedRequest;
    const toFailure = (error: unknown, response?: Response): SyncFailure => ({
      error,
      requestId,
      request: unsentCopy,
      ...(response && { response }),
    });
    // Sending the request uses up its body, so errors and listeners get a copy.
    let unsentCopy = request.clone();
    const wrapErrors = async <Result>(work: Promise<Result>) => {
      try {
        return await work;
      } catch (error) {
        throw toFailure(error);
      }
    };
    const { url } = request;
    const decisionBefore = await wrapErrors(
      this.#listeners.dispatch('beforeSyncRequest', url, () => ({ requestId, request: storedRequest.clone() })),
    );
    if (decisionBefore?.action === 'stop') return true;
    if (decisionBefore?.action === 'skip') {
      await this.log.remove(requestId, request);
      return false;
    }
    if (decisionBefore?.action === 'replay' && decisionBefore.request) request = decisionBefore.request;
    else if (entry.isDamaged) throw toFailure(DAMAGED_FILE);
    unsentCopy = request.clone();
    const isAnswered = await this.#preflight(request.url, options, preflighted);
    if (!isAnswered) throw toFailure(TIMED_OUT, new Response(null, { status: 504, statusText: TIMED_OUT }));
    markReplayRequest(request, true);
    const response = await wrapErrors('window' in globalThis ? fetch(request) : this.browserFetch(request));
    if (response.status >= 400) {
      if (isWrite(entry)) throw toFailure(response.statusText, response.clone());
      // Drops a failed read. No data is lost, and if the resource no longer exists, the server would reject the read
      // each time.
      logger.warn(`The server rejected a repeated read of ${url}`, response.status);
      await this.log.remove(requestId, request);
      return false;
    }
    const getEvent = () => ({
      requestId,
      request: unsentCopy.clone(),
      response: _cloneResponse(response, { url: unsentCopy.url }),
    });
    const decisionAfter = await wrapErrors(this.#listeners.dispatch('syncRequest', url, getEvent));
    if (decisionAfter?.action === 'stop') return true;
    await this.log.remove(requestId, request);
    return false;
  }

  /** False if no answer arrives in time. True without a connection, because the request itself will fail then. */
  async #preflight(url: string, options: SyncOptions, preflighted: Set<string>): Promise<boolean> {
    if (!needsPreflight(url, options.preflightOptionsRequest) || preflighted.has(url)) return true;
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
