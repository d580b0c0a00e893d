/**
 * Keeps a current value and hands it to observers in the order in which they subscribed.
 * Subscribing takes either separate callbacks or one observer object, and passes on the current
 * value before it returns. The returned subscription holds the function that takes the observer
 * off the list, and drops that function on first use, so unsubscribing twice removes one entry.
 */
export interface SubjectObserver<Value> {
  readonly next?: ((value: Value) => void) | undefined;
  readonly error?: ((error: unknown) => void) | undefined;
  readonly complete?: (() => void) | undefined;
}

/** Passes each value to its observers. New observers immediately get the last one. */
export class BehaviorSubject<Value> {
  #value: Value;
  #observers: readonly SubjectObserver<Value>[] = [];

  constructor(value: Value) {
    this.#value = value;
  }

  subscribe(
    nextOrObserver?: SubjectObserver<Value>['next'] | SubjectObserver<Value> | null,
    error?: SubjectObserver<Value>['error'],
    complete?: SubjectObserver<Value>['complete'],
  ): SubjectSubscription {
    const observer =
      typeof nextOrObserver === 'function' ? { next: nextOrObserver, error, complete } : (nextOrObserver ?? {});
    // The list is replaced, not changed, so a loop in `next` that is under way still runs over the
    // observers it started with.
    this.#observers = [...this.#observers, observer];
    const subscription = new SubjectSubscription(() => {
      const index = this.#observers.indexOf(observer);
      this.#observers = this.#observers.toSpliced(index, 1);
    });
    observer.next?.(this.#value);
    return subscription;
  }

  next(value: Value): void {
    this.#value = value;
    for (const observer of this.#observers) observer.next?.(value);
  }
}

export class SubjectSubscription {
  #end: (() => void) | undefined;

  constructor(end: () => void) {
    this.#end = end;
  }

  get closed(): boolean {
    return this.#end === undefined;
  }

  unsubscribe(): void {
    const end = this.#end;
    this.#end = undefined;
    end?.();
  }
}
