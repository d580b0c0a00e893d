import { Source, untracked, Watcher } from './graph.ts';

/** A value that can be followed. */
export abstract class ReadonlyObservable<Value> extends Source {
  /** Read by code that runs again on changes, it makes that code follow this value. */
  abstract get value(): Value;

  /** The value, without following it. */
  peek(): Value {
    return untracked(() => this.value);
  }

  /** Calls the listener after each change, not now. Returns a function that ends it. */
  subscribe(listener: (value: Value) => void): () => void {
    const subscription = new Subscription(this, listener);
    subscription.start();
    return () => subscription.dispose();
  }

  /** Tells of a change inside the value, such as a member of an object that was written. */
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

/** An observable that can also be written. */
export interface WritableObservable<Value> extends ReadonlyObservable<Value> {
  value: Value;
}

export function isObservable(value: unknown): value is ReadonlyObservable<unknown> {
  return value instanceof ReadonlyObservable;
}

/** The value of an observable; any other value as it is. */
export function unwrap<Value>(value: Value | ReadonlyObservable<Value>): Value {
  return value instanceof ReadonlyObservable ? value.value : value;
}

/** Runs the code now and again after each change of what it read. Returns a function that ends it. */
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
