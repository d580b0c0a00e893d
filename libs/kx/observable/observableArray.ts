import { untracked, Watcher } from './graph.ts';
import { Observable } from './observable.ts';

/** At `index`, the entries in `removed` were replaced by those in `added`. */
export interface ArrayChange<Entry> {
  readonly index: number;
  readonly removed: readonly Entry[];
  readonly added: readonly Entry[];
}

/**
 * Returns the difference between two lists as a single change: everything between their common start and their common
 * end.
 */
function differenceOf<Entry>(before: readonly Entry[], after: readonly Entry[]): ArrayChange<Entry> {
  const shorterLength = Math.min(before.length, after.length);
  let index = 0;
  while (index < shorterLength && before[index] === after[index]) index++;
  let commonEndLength = 0;
  while (
    commonEndLength < shorterLength - index &&
    before[before.length - 1 - commonEndLength] === after[after.length - 1 - commonEndLength]
  )
    commonEndLength++;
  return {
    index,
    removed: before.slice(index, before.length - commonEndLength),
    added: after.slice(index, after.length - commonEndLength),
  };
}

/**
 * List that reports added and removed entries. Each change creates a new array, so arrays that were read before stay
 * the same.
 */
export class ObservableArray<Entry> extends Observable<readonly Entry[]> {
  readonly #subscriptions = new Set<ChangeSubscription<Entry>>();

  override get value(): readonly Entry[] {
    return super.value;
  }

  override set value(entries: readonly Entry[]) {
    if (this.#subscriptions.size > 0) this.#record(differenceOf(this.current, entries));
    super.value = entries;
  }

  push(...entries: readonly Entry[]): void {
    this.splice(this.current.length, 0, ...entries);
  }

  pop(): Entry | undefined {
    return this.splice(-1, 1)[0];
  }

  unshift(...entries: readonly Entry[]): void {
    this.splice(0, 0, ...entries);
  }

  shift(): Entry | undefined {
    return this.splice(0, 1)[0];
  }

  /** Removes every occurrence of this entry. */
  remove(entry: Entry): void {
    this.value = this.current.filter((other) => other !== entry);
  }

  /** Replaces `count` entries from `start` on, and returns the removed ones. A negative `start` counts from the end. */
  splice(start: number, count: number, ...added: readonly Entry[]): readonly Entry[] {
    const { length } = this.current;
    const index = start < 0 ? Math.max(0, length + start) : Math.min(start, length);
    const entries = [...this.current];
    const removed = entries.splice(index, count, ...added);
    if (removed.length === 0 && added.length === 0) return removed;
    this.#record({ index, removed, added });
    super.value = entries;
    return removed;
  }

  /**
   * Calls the listener after each change, with all changes since its last call in order. Returns a function that ends
   * the subscription.
   */
  subscribeChanges(listener: (changes: readonly ArrayChange<Entry>[]) => void): () => void {
    const subscription = new ChangeSubscription(this, listener);
    this.#subscriptions.add(subscription);
    subscription.start();
    return () => {
      this.#subscriptions.delete(subscription);
      subscription.dispose();
    };
  }

  #record(change: ArrayChange<Entry>): void {
    if (change.removed.length === 0 && change.added.length === 0) return;
    for (const subscription of this.#subscriptions) subscription.pending.push(change);
  }
}

class ChangeSubscription<Entry> extends Watcher {
  pending: ArrayChange<Entry>[] = [];

  constructor(
    private readonly source: ObservableArray<Entry>,
    private readonly listener: (changes: readonly ArrayChange<Entry>[]) => void,
  ) {
    super();
  }

  protected override run(): void {
    void this.source.value;
    const changes = this.pending;
    this.pending = [];
    if (changes.length > 0) untracked(() => this.listener(changes));
  }
}

export function observableArray<Entry>(entries: readonly Entry[] = []): ObservableArray<Entry> {
  return new ObservableArray(entries);
}
