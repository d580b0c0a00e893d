import type { DataProvider } from '../../providers/contract.ts';
import type { MutationDetail, ProviderEvent, RefreshDetail } from '../../providers/events.ts';
import { KeyAwareSet } from '../../providers/keys/keyAwareSet.ts';
import { MoveJoiner } from '../../providers/moveJoiner.ts';
import { getEventDetail } from './eventDetail.ts';

export interface ProviderListener {
  apply(detail: MutationDetail): void;
  refresh(detail: RefreshDetail | undefined): void;
  /**
   * Called when rows were moved while others were being fetched. The fetched rows may be from before or after the move,
   * so up to `missing` rows may be missing at the end.
   */
  check?(missing: number): void;
}

/**
 * Minimum time between two checks, in milliseconds. Without it, constantly changing data would keep a list from loading
 * more rows.
 */
const timeBetweenChecks = 500;

/**
 * Maximum number of consecutive refresh events that may interrupt the fetch in progress. Without it, rows that are
 * refreshed faster than the provider responds would never be shown.
 */
const maxInterruptions = 3;

/**
 * Forwards the events of a provider. Holds back mutations that arrive while rows are being fetched, until the fetched
 * rows are in place. Forwards refresh events immediately, unless too many have interrupted a fetch.
 */
export class ProviderEvents {
  #pending: MutationDetail[] = [];
  #holdCount = 0;
  /** Keys of rows that were removed while other rows were being fetched. */
  #removed = new KeyAwareSet<unknown>();
  /** Number of removed rows that were added again, which means that they were moved. */
  #moved = 0;
  /** True from a check until rows are fetched without any moves. Until then, the next check has to wait. */
  #hasJustChecked = false;
  #checkTimer: ReturnType<typeof setTimeout> | undefined;
  #interruptions = 0;
  readonly #joiner = new MoveJoiner((detail) => this.#forward(detail));
  /** Refresh event to forward when the fetch in progress has ended. */
  #delayedRefresh: ProviderEvent<RefreshDetail> | undefined;

  constructor(
    private readonly provider: DataProvider,
    private readonly listener: ProviderListener,
  ) {
    provider.addEventListener('mutate', this.#handleMutation);
    provider.addEventListener('refresh', this.#handleRefresh);
  }

  get isHeld(): boolean {
    return this.#holdCount > 0;
  }

  /** Whether a row was removed or moved while others were being fetched. */
  wasRemoved(key: unknown): boolean {
    return this.#removed.has(key);
  }

  /** Holds back mutations until the returned function is called. */
  hold(): () => void {
    this.#holdCount++;
    let isReleased = false;
    return () => {
      if (isReleased) return;
      isReleased = true;
      this.#holdCount--;
      this.#applyPending();
    };
  }

  /** Drops pending mutations. Call this when all rows are fetched again, because the new rows include these changes. */
  dropPending(): void {
    this.#pending = [];
    this.#joiner.drop();
    this.#delayedRefresh = undefined;
    this.forgetMoves();
  }

  destroy(): void {
    this.dropPending();
    this.provider.removeEventListener('mutate', this.#handleMutation);
    this.provider.removeEventListener('refresh', this.#handleRefresh);
  }

  readonly #handleMutation = ({ detail }: ProviderEvent<MutationDetail>): void => {
    if (!detail) return;
    const { remove, add, update } = detail;
    this.#joiner.handle({ remove: withArrays(remove), add: withArrays(add), update: withArrays(update) });
  };

  #forward(detail: MutationDetail): void {
    const { update } = detail;
    if (this.isHeld) this.#noteMoves(detail);
    // Updates the shown rows immediately, and again later, because rows that are being fetched may be older than the
    // update.
    if (this.isHeld && update?.data && update.metadata) this.listener.apply({ update });
    this.#pending.push(detail);
    this.#applyPending();
  }

  readonly #handleRefresh = (event: ProviderEvent<RefreshDetail>): void => {
    this.#joiner.flush();
    if (this.isHeld && this.#interruptions >= maxInterruptions) {
      this.#delayedRefresh = event;
      return;
    }
    this.#interruptions = this.isHeld ? this.#interruptions + 1 : 0;
    this.listener.refresh(event.detail);
  };

  #applyPending(): void {
    if (!this.isHeld && this.#delayedRefresh) {
      const { detail } = this.#delayedRefresh;
      this.#interruptions = 0;
      this.dropPending();
      this.listener.refresh(detail);
      return;
    }
    while (!this.isHeld) {
      const detail = this.#pending.shift();
      if (!detail) {
        this.#requestCheck();
        return;
      }
      if (isComplete(detail.add) && isComplete(detail.update)) this.listener.apply(detail);
      else void this.#lookUpAndApply(detail);
    }
  }

  #noteMoves({ remove, add }: MutationDetail): void {
    for (const key of remove?.keys ?? []) this.#removed.add(key);
    for (const key of add?.keys ?? []) if (this.#removed.has(key)) this.#moved++;
  }

  /** Call this before a fetch is aborted, or its end would trigger a check. */
  forgetMoves(): void {
    clearTimeout(this.#checkTimer);
    this.#checkTimer = undefined;
    this.#removed.clear();
    this.#moved = 0;
  }

  #requestCheck(): void {
    if (this.#moved === 0) {
      this.forgetMoves();
      this.#hasJustChecked = false;
    } else if (this.#hasJustChecked) {
      this.#checkTimer ??= setTimeout(() => this.#check(), timeBetweenChecks);
    } else {
      this.#check();
    }
  }

  #check(): void {
    this.#checkTimer = undefined;
    // The next release requests another check.
    if (this.isHeld) return;
    const moved = this.#moved;
    this.forgetMoves();
    this.#hasJustChecked = true;
    this.listener.check?.(moved);
  }

  /**
   * Looks up the rows of an event that contains only keys, and applies it. Rows that can't be looked up stay as they
   * are.
   */
  async #lookUpAndApply({ remove, add, update }: MutationDetail): Promise<void> {
    const pendingBefore = this.#pending;
    const release = this.hold();
    try {
      const [added, updated] = await Promise.all([
        add && getEventDetail(this.provider, add),
        update && getEventDetail(this.provider, update),
      ]);
      // `dropPending` replaces the array.
      if (this.#pending === pendingBefore) this.listener.apply({ remove, add: added, update: updated });
    } finally {
      // A row that can't be drawn must not block all later changes.
      release();
    }
  }
}

/** Custom providers may use a single value instead of an array when an event is about only one row. */
function withArrays<Part extends object>(part: Part | null | undefined): Part | null | undefined {
  const singleValues = Object.entries(part ?? {}).filter(
    ([name, value]) => arrayProperties.includes(name) && value !== undefined && value !== null && !Array.isArray(value),
  );
  return part && singleValues.length > 0
    ? { ...part, ...Object.fromEntries(singleValues.map(([name, value]) => [name, [value]])) }
    : part;
}

const arrayProperties: readonly string[] = ['data', 'metadata', 'indexes', 'addBeforeKeys', 'afterKeys', 'parentKeys'];

const isComplete = (part: MutationDetail['add']) => !part || (part.data !== undefined && part.metadata !== undefined);
