import type { DataProvider } from '../../providers/contract.ts';
import type { MutationDetail, ProviderEvent, RefreshDetail } from '../../providers/events.ts';
import { getEventDetail } from './eventDetail.ts';

export interface ProviderListener {
  apply(detail: MutationDetail): void;
  refresh(detail: RefreshDetail | undefined): void;
}

/**
 * Hands on what a provider tells of its rows. Rows that come or go while others are on their way wait until those are in
 * their places; a refresh never waits.
 */
export class ProviderEvents {
  #waiting: MutationDetail[] = [];
  #holds = 0;

  constructor(
    private readonly provider: DataProvider,
    private readonly listener: ProviderListener,
  ) {
    provider.addEventListener('mutate', this.#handleMutation);
    provider.addEventListener('refresh', this.#handleRefresh);
  }

  get isHeld(): boolean {
    return this.#holds > 0;
  }

  /** Returns what lets the events pass again. */
  hold(): () => void {
    this.#holds++;
    let isOver = false;
    return () => {
      if (isOver) return;
      isOver = true;
      this.#holds--;
      this.#workOff();
    };
  }

  /** Called when all rows are fetched anew, and so with all changes. */
  forget(): void {
    this.#waiting = [];
  }

  destroy(): void {
    this.forget();
    this.provider.removeEventListener('mutate', this.#handleMutation);
    this.provider.removeEventListener('refresh', this.#handleRefresh);
  }

  readonly #handleMutation = ({ detail }: ProviderEvent<MutationDetail>): void => {
    if (!detail) return;
    const { update } = detail;
    // Also those that are on their way may be older than this.
    if (this.isHeld && update?.data && update.metadata) this.listener.apply({ update });
    this.#waiting.push(detail);
    this.#workOff();
  };

  readonly #handleRefresh = ({ detail }: ProviderEvent<RefreshDetail>): void => this.listener.refresh(detail);

  #workOff(): void {
    while (!this.isHeld) {
      const detail = this.#waiting.shift();
      if (!detail) return;
      if (isComplete(detail.add) && isComplete(detail.update)) this.listener.apply(detail);
      else void this.#complete(detail);
    }
  }

  /** Rows that can't be looked up are left as they are. */
  async #complete({ remove, add, update }: MutationDetail): Promise<void> {
    const waiting = this.#waiting;
    const release = this.hold();
    try {
      const [added, updated] = await Promise.all([
        add && getEventDetail(this.provider, add),
        update && getEventDetail(this.provider, update),
      ]);
      if (this.#waiting === waiting) this.listener.apply({ remove, add: added, update: updated });
    } finally {
      // One row that can't be drawn must not keep all later changes waiting.
      release();
    }
  }
}

const isComplete = (part: MutationDetail['add']) => !part || (part.data !== undefined && part.metadata !== undefined);
