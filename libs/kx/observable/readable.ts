import { Source, untracked, Watcher } from './graph.ts';

/** Value that notifies others of its changes. */
export abstract class ReadonlyObservable<Value> extends Source {
  /** A watcher or computed value that reads this also follows its changes. */
  abstract get value(): Value;

  /** Returns the value without following its changes. */
  peek(): Value {
    return untracked(() => this.value);
  }

  /**
   * Calls the listener after each change, but not with the current value. Returns a function that ends the
   * subscription.
   */
  subscribe(listener: (value: Value) => void): () => void {
    const subscription = new Subscription(this, listener);
    subscription.start();
    return () => subscription.dispose();
  }

  /** Reports a change inside the value, such as a modified member of an object. */
  changed(): void {
    this.notify();
  }
}

class Subscription<Value> extends Watcher {
  #isNew = true;

  constructor(
    private readonly source: ReadonlyObservable<Value>,
    private readonly listener: (value: Value) => void,
  ) {
    super();
  }

  protected override run(): void {
    const { value } = this.source;
    if (this.#isNew) this.#isNew = false;
    else untracked(() => this.listener(value));
  }
}

export interface WritableObservable<Value> extends ReadonlyObservable<Value> {
  value: Value;
}

export function isObservable(value: unknown): value is ReadonlyObservable<unknown> {
  return value instanceof ReadonlyObservable;
}

/** Returns the value of an observable. Other values are returned unchanged. */
export function unwrap<Value>(value: Value | ReadonlyObservable<Value>): Value {
  return value instanceof ReadonlyObservable ? value.value : value;
}

/**
 * Runs the code now, and again after each change of an observable that it has read. Returns a function that stops this.
 */
export function watch(work: () => void): () => void {
  const watcher = new WorkWatcher(work);
  watcher.start();
  return () => watcher.dispose();
}

class WorkWatcher extends Watcher {
  constructor(private readonly work: () => void) {
    super();
  }

  protected override run(): void {
    this.work();
  }
}
