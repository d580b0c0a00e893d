import { Deferred } from '../kernel/deferred.ts';
import { deliverBindingUpdates } from '../kernel/hooks.ts';
import { failures } from '../observable/index.ts';

/** Latest value of each changed property. */
export type PropertyChanges = Readonly<Record<string, unknown>>;

/** Time to collect changes before each element gets them together, in milliseconds. */
const batchDelay = 1;

/** Delivers property changes to all elements of a page in batches, with one timer. */
export class GlobalChangeQueue {
  #trackers = new Set<ChangeTracker>();
  /**
   * Collected changes that aren't applied yet. If applying one causes another delivery, that adds its changes to the
   * end.
   */
  readonly #queue: { readonly tracker: ChangeTracker; readonly changes: PropertyChanges }[] = [];
  #timer: ReturnType<typeof setTimeout> | undefined;
  #throttle: Deferred<void> | undefined;

  registerComponentChanges(tracker: ChangeTracker): void {
    this.#trackers.add(tracker);
    if (this.#timer !== undefined) return;
    this.#timer = setTimeout(() => this.deliverChanges(), batchDelay);
    this.#throttle = new Deferred();
  }

  deliverChanges(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    this.#throttle?.resolve();
    this.#throttle = undefined;
    const trackers = this.#trackers;
    this.#trackers = new Set();
    for (const tracker of trackers) this.#queue.push({ tracker, changes: tracker.flushChanges() });
    for (let next = this.#queue.shift(); next; next = this.#queue.shift()) {
      try {
        next.tracker.applyChanges(next.changes);
      } catch (error) {
        failures.report(error);
      }
    }
  }

  /** Resolves when the pending changes are delivered. */
  getThrottlePromise(): Promise<void> {
    return this.#throttle?.promise ?? Promise.resolve();
  }
}

/** Collects the changes for one element until the queue requests them. */
export class ChangeTracker {
  #changes: Record<string, unknown> = {};
  readonly #suspended = new Set<string>();
  #isDisposed = false;

  constructor(
    private readonly apply: (changes: PropertyChanges) => void,
    private readonly queue: GlobalChangeQueue,
  ) {}

  addChange(name: string, value: unknown): void {
    if (this.#suspended.has(name)) return;
    this.#changes[name] = value;
    this.queue.registerComponentChanges(this);
  }

  dropChange(name: string): void {
    delete this.#changes[name];
  }

  /**
   * Ignores changes of this property until it is resumed, so that a change made by the element isn't returned to it.
   */
  suspend(name: string): void {
    this.#suspended.add(name);
  }

  resume(name: string): void {
    this.#suspended.delete(name);
  }

  flushChanges(): PropertyChanges {
    const changes = this.#changes;
    this.#changes = {};
    return changes;
  }

  applyChanges(changes: PropertyChanges): void {
    if (!this.#isDisposed) this.apply(changes);
  }

  dispose(): void {
    this.#isDisposed = true;
  }
}

const queue = new GlobalChangeQueue();

export function getGlobalChangeQueue(): GlobalChangeQueue {
  return queue;
}

deliverBindingUpdates.provide(() => queue.deliverChanges());
