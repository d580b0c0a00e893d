import type { DataProvider } from '../../providers/contract.ts';
import type { MutationDetail, ProviderEvent, RefreshDetail } from '../../providers/events.ts';
import { KeyAwareSet } from '../../providers/keys/keyAwareSet.ts';
import { getEventDetail } from './eventDetail.ts';

export interface ProviderListener {
  apply(detail: MutationDetail): void;
  refresh(detail: RefreshDetail | undefined): void;
  /**
   * Called when rows have moved while others were on their way: nobody can tell whether those were read before that or
   * after it. So many rows may be missing behind the last one.
   */
  check?(missing: number): void;
}

/** Data that never rest must not keep a list from loading further rows: so long it waits after one check, in milliseconds. */
const timeBetweenChecks = 500;

/**
 * Hands on what a provider tells of its rows. Rows that come or go while others are on their way wait until those are in
 * their places; a refresh never waits.
 */
export class ProviderEvents {
  #waiting: MutationDetail[] = [];
  #holds = 0;
  /** The keys of rows that went while others were on their way, and how many of them came again. */
  #gone = new KeyAwareSet<unknown>();
  #moved = 0;
  #isChecked = false;
  #nextCheck: ReturnType<typeof setTimeout> | undefined;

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

  /** Whether a row went, or moved, while others were on their way. */
  hasGone(key: unknown): boolean {
    return this.#gone.has(key);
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

  /** Called when all rows are fetched again, and so with all changes. */
  forget(): void {
    this.#waiting = [];
    this.forgetMoves();
  }

  destroy(): void {
    this.forget();
    this.provider.removeEventListener('mutate', this.#handleMutation);
    this.provider.removeEventListener('refresh', this.#handleRefresh);
  }

  readonly #handleMutation = ({ detail: given }: ProviderEvent<MutationDetail>): void => {
    if (!given) return;
    const detail = { remove: withLists(given.remove), add: withLists(given.add), update: withLists(given.update) };
    const { update } = detail;
    if (this.isHeld) this.#noteMoves(detail);
    // Also those that are on their way may be older than this.
    if (this.isHeld && update?.data && update.metadata) this.listener.apply({ update });
    this.#waiting.push(detail);
    this.#workOff();
  };

  readonly #handleRefresh = ({ detail }: ProviderEvent<RefreshDetail>): void => this.listener.refresh(detail);

  #workOff(): void {
    while (!this.isHeld) {
      const detail = this.#waiting.shift();
      if (!detail) {
        this.#askForCheck();
        return;
      }
      if (isComplete(detail.add) && isComplete(detail.update)) this.listener.apply(detail);
      else void this.#complete(detail);
    }
  }

  #noteMoves({ remove, add }: MutationDetail): void {
    for (const key of remove?.keys ?? []) this.#gone.add(key);
    for (const key of add?.keys ?? []) if (this.#gone.has(key)) this.#moved++;
  }

  /** Called before reading ends because other rows are wanted, or none. */
  forgetMoves(): void {
    clearTimeout(this.#nextCheck);
    this.#nextCheck = undefined;
    this.#gone.clear();
    this.#moved = 0;
  }

  #askForCheck(): void {
    if (this.#moved === 0) {
      this.forgetMoves();
      this.#isChecked = false;
    } else if (this.#isChecked) {
      this.#nextCheck ??= setTimeout(() => this.#check(), timeBetweenChecks);
    } else {
      this.#check();
    }
  }

  #check(): void {
    this.#nextCheck = undefined;
    // The next release asks again.
    if (this.isHeld) return;
    const moved = this.#moved;
    this.forgetMoves();
    this.#isChecked = true;
    this.listener.check?.(moved);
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

/** Providers that were made elsewhere may tell of one row by a single value in place of a list. */
function withLists<Part extends object>(part: Part | null | undefined): Part | null | undefined {
  const single = Object.entries(part ?? {}).filter(
    ([name, value]) => listed.includes(name) && value !== undefined && value !== null && !Array.isArray(value),
  );
  return part && single.length > 0
    ? { ...part, ...Object.fromEntries(single.map(([name, value]) => [name, [value]])) }
    : part;
}

const listed: readonly string[] = ['data', 'metadata', 'indexes', 'addBeforeKeys', 'afterKeys', 'parentKeys'];

const isComplete = (part: MutationDetail['add']) => !part || (part.data !== undefined && part.metadata !== undefined);
