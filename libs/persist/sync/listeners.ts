/** A listener's decision about a request. Without a decision, the sync continues. */
export interface SyncDecision {
  /** "stop" ends the sync, "skip" drops the request, "replay" sends another request instead. */
  readonly action?: 'stop' | 'skip' | 'replay' | (string & {});
  readonly request?: Request;
}

export interface SyncEvent {
  readonly requestId: string;
  readonly request: Request;
  /** Undefined until the server has answered. */
  readonly response?: Response;
}

export type SyncListener = (event: SyncEvent) => SyncDecision | undefined | Promise<SyncDecision | undefined>;
export type SyncEventType = 'beforeSyncRequest' | 'syncRequest';

interface Entry {
  readonly type: SyncEventType;
  readonly listener: SyncListener;
  readonly scope: RegExp;
}

export class SyncListeners {
  #entries: readonly Entry[] = [];

  /** `scope` is a pattern for the URLs of the requests. */
  add(type: SyncEventType, listener: SyncListener, scope: string | RegExp = ''): void {
    this.#entries = [...this.#entries, { type, listener, scope: new RegExp(scope) }];
  }

  remove(type: SyncEventType, listener: SyncListener): void {
    this.#entries = this.#entries.filter((entry) => entry.type !== type || entry.listener !== listener);
  }

  /** Returns the first decision of a listener. */
  async dispatch(type: SyncEventType, url: string, getEvent: () => SyncEvent): Promise<SyncDecision | undefined> {
    for (const entry of this.#entries) {
      if (entry.type !== type || url.search(entry.scope) < 0) continue;
      const decision = await entry.listener(getEvent());
      if (decision?.action) return decision;
    }
    return undefined;
  }
}
