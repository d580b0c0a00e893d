import { batch, changeCount, Reader, untracked } from './graph.ts';
import { Observable } from './observable.ts';
import { ReadonlyObservable, type WritableObservable } from './readable.ts';

type Result<Value> = { readonly value: Value } | { readonly failure: unknown };

/**
 * Whether a result is unchanged. Only primitive values can be compared: an object may have changed inside, even if it's
 * still the same one.
 */
function isSame<Value>(one: Result<Value> | undefined, other: Result<Value>): boolean {
  if (!one || 'failure' in one || 'failure' in other) return false;
  const isPlain = (typeof one.value !== 'object' && typeof one.value !== 'function') || one.value === null;
  return isPlain && Object.is(one.value, other.value);
}

const readsItself = () => new Error('A computed value reads itself');

/**
 * While a computed value has readers, it follows its sources. Without readers, it has no links to them, so it needs no
 * cleanup. It's then computed again when it's read after any change.
 */
class Computed<Value> extends ReadonlyObservable<Value> {
  readonly #compute: () => Value;
  readonly #recomputation = new Recomputation(this);
  #result: Result<Value> | undefined;
  #isComputing = false;
  /** True while it checks whether its sources have changed. */
  #isCheckingSources = false;
  /** Change count when it was last computed without readers. */
  #computedAt = -1;

  constructor(compute: () => Value) {
    super();
    this.#compute = compute;
  }

  override get value(): Value {
    this.track();
    if (this.#isCheckingSources) throw readsItself();
    this.refresh();
    const result = this.#result;
    if (!result) throw new Error('A computed value has no result');
    if ('failure' in result) throw result.failure;
    return result.value;
  }

  override refresh(): void {
    if (this.#isComputing) throw readsItself();
    // Prevents an endless loop between values that read each other.
    if (this.#isCheckingSources) return;
    if (this.isFollowed) {
      this.#recomputation.begin();
      if (this.#isStale()) batch(() => this.#updateFromSources());
    } else if (this.#computedAt !== changeCount()) {
      this.#computedAt = changeCount();
      batch(() => untracked(() => this.recompute()));
    }
  }

  recompute(): void {
    this.#isComputing = true;
    try {
      this.#storeResult({ value: this.#compute() });
    } catch (failure) {
      this.#storeResult({ failure });
    } finally {
      this.#isComputing = false;
    }
  }

  #isStale(): boolean {
    this.#isCheckingSources = true;
    try {
      return this.#recomputation.isStale();
    } finally {
      this.#isCheckingSources = false;
    }
  }

  #updateFromSources(): void {
    try {
      this.#recomputation.update();
    } catch (failure) {
      this.#storeResult({ failure });
    }
  }

  suspect(): void {
    this.suspectReaders();
  }

  protected override onAbandoned(): void {
    this.#recomputation.end();
  }

  #storeResult(result: Result<Value>): void {
    const previousResult = this.#result;
    this.#result = result;
    if (!isSame(previousResult, result)) this.confirmChange();
  }
}

/** Follows the sources of a computed value while that value has readers. */
class Recomputation extends Reader {
  constructor(private readonly target: Computed<unknown>) {
    super();
  }

  protected override run(): void {
    this.target.recompute();
  }

  protected override onMarked(): void {
    this.target.suspect();
  }
}

class WritableComputed<Value> extends Computed<Value> {
  readonly #write: (value: Value) => void;

  constructor(read: () => Value, write: (value: Value) => void) {
    super(read);
    this.#write = write;
  }

  override get value(): Value {
    return super.value;
  }

  override set value(value: Value) {
    batch(() => untracked(() => this.#write(value)));
  }
}

/**
 * Creates a value that is calculated from other observables, and follows them. With `write`, the value can also be set,
 * which updates those observables.
 */
export function computed<Value>(read: () => Value): ReadonlyObservable<Value>;
export function computed<Value>(accessors: { read(): Value; write(value: Value): void }): WritableObservable<Value>;
export function computed<Value>(
  source: (() => Value) | { read(): Value; write(value: Value): void },
): ReadonlyObservable<Value> {
  if (typeof source === 'function') return new Computed(source);
  return new WritableComputed(
    () => source.read(),
    (value) => source.write(value),
  );
}

export function isWritable(value: unknown): value is WritableObservable<unknown> {
  return value instanceof Observable || value instanceof WritableComputed;
}
