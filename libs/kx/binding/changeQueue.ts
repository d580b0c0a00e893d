import { Deferred } from '../kernel/deferred.ts';
import { deliverBindingUpdates } from '../kernel/hooks.ts';
import { failures } from '../observable/index.ts';

/** Values by property, the latest of each. */
export type PropertyChanges = Readonly<Record<string, unknown>>;

/** Time in which changes gather, so that each element takes all of them at once. */
const pause = 1;

/** Hands the property changes of all elements of a page to them in batches, with one timer. */
export class GlobalChangeQueue {
  #trackers = new Set<ChangeTracker>();
  /** Flushed and not yet applied. A delivery within a delivery adds to it, so changes keep their order. */
  readonly #queue: { readonly tracker: ChangeTracker; readonly changes: PropertyChanges }[] = [];
  #timer: ReturnType<typeof setTimeout> | undefined;
  #throttle: Deferred<void> | undefined;

  registerComponentChanges(tracker: ChangeTracker): void {
    this.#trackers.add(tracker);
    if (this.#timer !== undefined) return;
    this.#timer = setTimeout(() => this.deliverChanges(), pause);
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

  /** Settles with the delivery of what waits now. */
  getThrottlePromise(): Promise<void> {
    return this.#throttle?.promise ?? Promise.resolve();
  }
}

/** Gathers the changes for one element until the queue asks for them. */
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

  /** Leaves out changes of this property until it is resumed: the echo of one that came from the element itself. */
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

/** The queue of the page. */
export function getGlobalChangeQueue(): GlobalChangeQueue {
  return queue;
}

deliverBindingUpdates.fill(() => queue.deliverChanges());
