import { batch } from './graph.ts';
import { ReadonlyObservable } from './readable.ts';

/** Value that notifies its readers when it's replaced. */
export class Observable<Value> extends ReadonlyObservable<Value> {
  protected current: Value;
  #minimumInterval = 0;
  #isNotificationPending = false;

  constructor(value: Value) {
    super();
    this.current = value;
  }

  override get value(): Value {
    this.track();
    return this.current;
  }

  override set value(value: Value) {
    if (Object.is(value, this.current)) return;
    this.current = value;
    this.changed();
  }

  override changed(): void {
    if (this.#minimumInterval === 0) {
      this.notify();
    } else {
      this.countChange();
      if (!this.#isNotificationPending) notifyLater(this, this.#minimumInterval);
      this.#isNotificationPending = true;
    }
  }

  /** Delays notifications by this time. All changes in the meantime cause a single notification. */
  rateLimit(milliseconds: number): this {
    this.#minimumInterval = milliseconds;
    return this;
  }

  notifyNow(): void {
    this.#isNotificationPending = false;
    this.notify();
  }
}

interface Delayed {
  notifyNow(): void;
}

/** Values with pending notifications, by delay. Thousands of values that change in the same task share one timer. */
const pendingByDelay = new Map<number, Set<Delayed>>();

function notifyLater(source: Delayed, interval: number): void {
  const others = pendingByDelay.get(interval);
  if (others) {
    others.add(source);
    return;
  }
  const sources = new Set([source]);
  const stopCollecting = () => pendingByDelay.get(interval) === sources && pendingByDelay.delete(interval);
  pendingByDelay.set(interval, sources);
  void Promise.resolve().then(stopCollecting);
  setTimeout(() => {
    stopCollecting();
    batch(() => {
      for (const changed of sources) changed.notifyNow();
    });
  }, interval);
}

export function observable<Value>(value: Value): Observable<Value>;
export function observable<Value>(): Observable<Value | undefined>;
export function observable<Value>(value?: Value): Observable<Value | undefined> {
  return new Observable(value);
}
